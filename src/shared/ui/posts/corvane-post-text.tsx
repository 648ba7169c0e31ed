import { useLayoutEffect, useRef, useState } from 'react';
import { CorvaneButton } from '../buttons/corvane-button.tsx';
import styles from './corvane-post-text.module.css';

interface CorvanePostTextProps {
  text: string;
  /** The person wants to read all of it. */
  onExpanded?: (() => void) | undefined;
  testId?: string;
}

/** Six lines even on a narrow screen with large letters: shorter texts needn't be measured. */
const surelyShort = (text: string) => text.length <= 40 && text.split('\n').length <= 3;

/** What somebody has posted: its first six lines, and the way to the rest. */
export function CorvanePostText({ text, onExpanded, testId }: CorvanePostTextProps) {
  const paragraph = useRef<HTMLParagraphElement>(null);
  const [isLong, setLong] = useState(false);
  const [expandedText, setExpandedText] = useState<string>();
  const isExpanded = expandedText === text;

  useLayoutEffect(() => {
    const element = paragraph.current;
    if (element && !isExpanded) {
      setLong(!surelyShort(text) && element.scrollHeight > element.clientHeight + 1);
    }
  }, [text, isExpanded]);

  const toggle = () => {
    setExpandedText(isExpanded ? undefined : text);
    if (!isExpanded) onExpanded?.();
  };
  return (
    <div className={styles.text}>
      <p ref={paragraph} className={isExpanded ? undefined : styles.collapsed} data-testid={testId}>
        {text}
      </p>
      {isLong && (
        <CorvaneButton
          type="text"
          size="compact"
          label={isExpanded ? '收起' : '全文'}
          onPressed={toggle}
          className={styles.toggle}
        />
      )}
    </div>
  );
}
