import { useLayoutEffect, useRef, useState } from 'react';
import { flushSync } from 'react-dom';
import { CorvaneButton } from '#shared/ui/buttons/corvane-button.tsx';
import { useTextScale } from '#shared/ui/theme/text-scale.tsx';
import styles from './corvane-post-text.module.css';

interface CorvanePostTextProps {
  text: string;
  /** The person wants to read all of it. */
  onExpanded?: (() => void) | undefined;
  testId?: string;
}

const fewestCharactersInLine = 12;
/** Larger letters leave fewer in a line. */
const largestScale = 1.15;

/** Fits into six lines on any screen, so it needn't be measured: that holds up a list that is scrolled fast. */
const surelyShort = (text: string, textScale: number) =>
  textScale <= largestScale &&
  text
    .split('\n')
    .reduce(
      (lines, paragraph) => lines + Math.max(1, Math.ceil(paragraph.length / fewestCharactersInLine)),
      0,
    ) <= 6;

/** What somebody has posted: its first six lines, and the way to the rest. */
export function CorvanePostText({ text, onExpanded, testId }: CorvanePostTextProps) {
  const paragraph = useRef<HTMLParagraphElement>(null);
  const [isLong, setLong] = useState(false);
  const [expandedText, setExpandedText] = useState<string>();
  const isExpanded = expandedText === text;
  const textScale = useTextScale();

  useLayoutEffect(() => {
    if (isExpanded) return;
    const { scrollHeight = 0, clientHeight = 0 } = (!surelyShort(text, textScale) && paragraph.current) || {};
    setLong(scrollHeight > clientHeight + 1);
  }, [text, textScale, isExpanded]);

  const toggle = () => {
    if (!isExpanded) {
      setExpandedText(text);
      onExpanded?.();
      return;
    }
    flushSync(() => setExpandedText(undefined));
    // Its end was in sight, and the text is much shorter now.
    paragraph.current?.scrollIntoView({ block: 'nearest' });
  };
  return (
    <div>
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
