import styles from './illustration.module.css';

interface IllustrationProps {
  src: string;
  width: number;
  height: number;
  testId: string;
}

/** A picture that only sets the mood; the text beside it says everything. */
export function Illustration({ src, width, height, testId }: IllustrationProps) {
  return (
    <img
      className={styles.illustration}
      src={src}
      alt=""
      width={width}
      height={height}
      data-testid={testId}
    />
  );
}
