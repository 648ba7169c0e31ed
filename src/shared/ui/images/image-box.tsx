import { clsx } from 'clsx';
import type { CSSProperties, ReactNode, Ref } from 'react';
import styles from './corvane-image.module.css';

export interface ImageBoxProps {
  /** In pixels or as CSS writes it; the whole room that the parent gives unless said otherwise. */
  width?: number | string;
  height?: number | string;
  /** What the picture shows, for those who can't see it; without it the picture is decoration. */
  label?: string | undefined;
  className?: string | undefined;
  testId?: string | undefined;
}

interface Props extends ImageBoxProps {
  borderRadius: CSSProperties['borderRadius'];
  children: ReactNode;
  ref?: Ref<HTMLDivElement>;
}

/** The frame of a picture: it keeps its size and its name whatever becomes of the picture. */
export function ImageBox({
  width = '100%',
  height = '100%',
  borderRadius,
  label,
  className,
  testId,
  children,
  ref,
}: Props) {
  return (
    <div
      ref={ref}
      className={clsx(styles.box, className)}
      style={{ width, height, borderRadius }}
      data-testid={testId}
      {...(label && { role: 'img', 'aria-label': label })}
    >
      {children}
    </div>
  );
}
