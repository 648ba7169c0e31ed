import { CorvaneIconButton } from '../buttons/corvane-icon-button.tsx';
import { CorvanePressable } from '../buttons/corvane-pressable.tsx';
import { CorvaneIcon } from '../icons/corvane-icon.tsx';
import type { IconName } from '../icons/icon-shapes.ts';
import type { ChatTextController } from './chat-text-controller.ts';
import styles from './corvane-chat-composer.module.css';
import type { ChatInput } from './use-chat-input.ts';

/** A tile of the panel behind the plus: "相册", "位置". */
export interface CorvaneChatComposerAction {
  readonly label: string;
  readonly icon: IconName;
  readonly onTap: () => void;
}

interface CorvaneChatComposerProps {
  controller: ChatTextController;
  hintText: string;
  /** Something is being sent: nothing else can be, but writing goes on. */
  sending?: boolean;
  onSend: () => void;
  /** From `useChatInput`; without it there is only the text. */
  input?: ChatInput;
  actions?: readonly CorvaneChatComposerAction[];
  /** The room below, where the phone's own edge doesn't matter. */
  bottomInset?: number;
  maxLength?: number;
}

/** The bar below a conversation. It goes into the `bottomBar` of a `CorvanePage`. */
export function CorvaneChatComposer({
  controller,
  hintText,
  sending = false,
  onSend,
  input,
  actions,
  bottomInset,
  maxLength,
}: CorvaneChatComposerProps) {
  return (
    <div className={styles.composer} style={{ paddingBottom: bottomInset }}>
      <div className={styles.row}>
        {input?.toggleVoiceMode && (
          <CorvaneIconButton
            icon={input.voiceMode ? 'keyboard' : 'voice'}
            iconSize={28}
            semanticLabel={input.voiceMode ? '切换到键盘' : '切换到语音'}
            onPressed={input.toggleVoiceMode}
            testId="chatComposerVoiceMode"
          />
        )}
        <textarea
          ref={controller.attach}
          className={styles.input}
          rows={1}
          enterKeyHint="send"
          placeholder={hintText}
          aria-label={hintText}
          maxLength={maxLength}
          onInput={controller.changed}
          onFocus={input?.closePanels}
          onKeyDown={(event) => {
            if (event.key !== 'Enter' || event.shiftKey || event.nativeEvent.isComposing) return;
            event.preventDefault();
            if (!sending && !controller.isBlank) onSend();
          }}
          data-testid="chatComposerInput"
        />
        {input && (
          <CorvaneIconButton
            icon={input.panel === 'emoji' ? 'keyboard' : 'emoji'}
            iconSize={28}
            semanticLabel={input.panel === 'emoji' ? '切换到键盘' : '表情'}
            onPressed={input.toggleEmoji}
            testId="chatComposerEmoji"
          />
        )}
        {input && actions && (
          <CorvaneIconButton
            icon="addMore"
            iconSize={28}
            semanticLabel={input.panel === 'actions' ? '收起更多功能' : '更多功能'}
            onPressed={input.toggleActions}
            testId="chatComposerMore"
          />
        )}
      </div>
      {input?.panel === 'actions' && (
        <div className={styles.actions}>
          {actions?.map(({ label, icon, onTap }) => (
            <CorvanePressable key={label} className={styles.action} onPressed={onTap}>
              <span className={styles.tile}>
                <CorvaneIcon icon={icon} size={28} />
              </span>
              {label}
            </CorvanePressable>
          ))}
        </div>
      )}
    </div>
  );
}
