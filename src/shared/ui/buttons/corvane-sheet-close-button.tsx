import styles from './corvane-icon-button.module.css';
import { CorvaneIconButton } from './corvane-icon-button.tsx';

interface CorvaneSheetCloseButtonProps {
  onPressed: () => void;
  semanticLabel?: string;
  testId?: string;
}

/** The round cross in the header of a sheet. */
export function CorvaneSheetCloseButton({
  onPressed,
  semanticLabel = '关闭',
  testId,
}: CorvaneSheetCloseButtonProps) {
  return (
    <CorvaneIconButton
      icon="close"
      iconSize={20}
      size="small"
      tinted
      className={styles.round}
      onPressed={onPressed}
      semanticLabel={semanticLabel}
      testId={testId}
    />
  );
}
