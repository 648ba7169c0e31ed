/*
 * Lays a real text field over four drawn slots, so typing goes to the field while the slots show
 * the progress. The caller owns the code and must pass each change back in; focus alone is kept
 * here.
 */
import { useEffect, useRef, useState } from 'react';
import { CorvaneCodeSlots } from '#shared/ui/forms/corvane-code-slots.tsx';
import { digitsOnly } from '#shared/ui/forms/input-formatter.ts';
import { TextControl } from '#shared/ui/forms/text-control.tsx';
import styles from './service-code-input.module.css';

interface ServiceCodeInputProps {
  code: string;
  onChanged: (code: string) => void;
  onSubmitted: () => void;
  enabled: boolean;
}

/** Takes the customer's four digits. The slots show them; the text field lies unseen above. */
export function ServiceCodeInput({ code, onChanged, onSubmitted, enabled }: ServiceCodeInputProps) {
  const input = useRef<HTMLElement>(null);
  // Needed to mark the slot that is typed next: with "12" entered, index 2 is active. At four
  // digits, or without focus, none is.
  const [isFocused, setFocused] = useState(false);
  // A wrong code is typed again at once.
  useEffect(() => {
    // Runs on mount and whenever `enabled` changes, so a field that was disabled for a while
    // regains focus once it is enabled again.
    if (enabled) input.current?.focus();
  }, [enabled]);
  return (
    <div className={styles.field}>
      <CorvaneCodeSlots
        code={code}
        activeIndex={isFocused && code.length < 4 ? code.length : undefined}
        semanticsLabel="服务码输入进度"
      />
      <div className={styles.input}>
        <TextControl
          ref={input}
          value={code}
          onChanged={onChanged}
          onSubmitted={onSubmitted}
          onFocus={() => setFocused(true)}
          onBlur={() => setFocused(false)}
          formatters={[digitsOnly]}
          maxLength={4}
          keyboardType="number"
          textInputAction="done"
          enabled={enabled}
          semanticLabel="服务码"
          testId="serviceCodeInput"
        />
      </div>
    </div>
  );
}
