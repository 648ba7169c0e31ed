import { clsx } from 'clsx';
import { type PointerEvent, useEffect, useEffectEvent, useRef } from 'react';
import { CorvaneIconButton } from '../buttons/corvane-icon-button.tsx';
import { CorvanePressable } from '../buttons/corvane-pressable.tsx';
import { CorvaneIcon } from '../icons/corvane-icon.tsx';
import type { IconName } from '../icons/icon-shapes.ts';
import { CorvaneLinearProgress } from '../states/corvane-progress.tsx';
import type { ChatTextController } from './chat-text-controller.ts';
import styles from './corvane-chat-composer.module.css';
import { CorvaneChatRecordingOverlay } from './corvane-chat-recording-overlay.tsx';
import { findEmojiAhead } from './emoji.ts';
import { EmojiPanel } from './emoji-panel.tsx';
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
  actions = [],
  bottomInset,
  maxLength,
}: CorvaneChatComposerProps) {
  const composer = useRef<HTMLDivElement>(null);
  const isTyping = input?.panel === 'emoji';
  const send = sending ? undefined : onSend;
  useCloseByTapOutside(composer, input);
  useEffect(() => void findEmojiAhead(), []);

  return (
    <div ref={composer} className={styles.composer} style={{ paddingBottom: bottomInset }}>
      {sending && (
        <div className={styles.sending}>
          <CorvaneLinearProgress label="正在发送" />
        </div>
      )}
      <div className={styles.row}>
        {input?.toggleVoiceMode && (
          <ComposerButton
            icon={input.voiceMode ? 'keyboard' : 'voice'}
            label={input.voiceMode ? '切换到键盘' : '切换到语音'}
            onPressed={input.toggleVoiceMode}
            testId="chatComposerVoiceMode"
          />
        )}
        {input?.voiceMode ? (
          <HoldToTalkButton input={input} enabled={!sending} />
        ) : (
          <TextField
            controller={controller}
            hintText={hintText}
            maxLength={maxLength}
            onSend={send}
            onFocus={input?.typeInstead}
          />
        )}
        {input && (
          <ComposerButton
            icon={isTyping ? 'keyboard' : 'emoji'}
            label={isTyping ? '切换到键盘' : '表情'}
            onPressed={input.toggleEmoji}
            testId="chatComposerEmoji"
          />
        )}
        {input && actions.length > 0 && (
          <ComposerButton
            icon="addMore"
            label={input.panel === 'actions' ? '收起更多功能' : '更多功能'}
            onPressed={input.toggleActions}
            testId="chatComposerMore"
          />
        )}
      </div>
      {input && (
        <div
          className={clsx(styles.panel, input.panel && styles[input.panel], styles[input.panelMotion])}
          style={{ '--rows': Math.ceil(actions.length / 4) }}
        >
          {input.panel === 'emoji' ? (
            <div className={styles.emojiHeight}>
              <EmojiPanel controller={controller} onSend={send} />
            </div>
          ) : (
            <ActionPanel actions={actions} isOpen={input.panel === 'actions'} />
          )}
        </div>
      )}
      {input?.recording && (
        <CorvaneChatRecordingOverlay
          cancelArmed={input.recording.cancelArmed}
          listenToAmplitudes={input.recording.recorder.listenToAmplitudes}
        />
      )}
    </div>
  );
}

/** A panel stands in the way of whoever reads or does something else. */
function useCloseByTapOutside(composer: React.RefObject<HTMLElement | null>, input: ChatInput | undefined) {
  const isOpen = input?.panel !== undefined;
  const close = useEffectEvent((event: Event) => {
    if (!composer.current?.contains(event.target as Node)) input?.closePanels();
  });
  useEffect(() => {
    if (!isOpen) return;
    document.addEventListener('pointerdown', close);
    return () => document.removeEventListener('pointerdown', close);
  }, [isOpen]);
}

interface ComposerButtonProps {
  icon: IconName;
  label: string;
  onPressed: () => void;
  testId: string;
}

const ComposerButton = ({ label, ...button }: ComposerButtonProps) => (
  <CorvaneIconButton {...button} className={styles.button} iconSize={28} semanticLabel={label} />
);

interface TextFieldProps {
  controller: ChatTextController;
  hintText: string;
  maxLength: number | undefined;
  /** Without it nothing can be sent now. */
  onSend: (() => void) | undefined;
  onFocus: (() => void) | undefined;
}

function TextField({ controller, hintText, maxLength, onSend, onFocus }: TextFieldProps) {
  const box = useRef<HTMLDivElement>(null);
  // The box grows with a copy of the text: nothing has to be measured while somebody types.
  useEffect(() => {
    const copy = () => {
      if (box.current) box.current.dataset.text = controller.text;
    };
    copy();
    return controller.listen(copy);
  }, [controller]);

  const isShiftDown = useRef(false);
  const sendByKeyboard = useEffectEvent((event: InputEvent) => {
    if (event.inputType !== 'insertLineBreak' || isShiftDown.current) return;
    event.preventDefault();
    if (!controller.isBlank) onSend?.();
  });
  // The keyboards of phones don't name their keys, but say what they are about to do. React doesn't pass that on.
  useEffect(() => {
    const field = box.current;
    field?.addEventListener('beforeinput', sendByKeyboard);
    return () => field?.removeEventListener('beforeinput', sendByKeyboard);
  }, []);

  return (
    <div ref={box} className={styles.field}>
      <textarea
        ref={controller.attach}
        rows={1}
        enterKeyHint="send"
        placeholder={hintText}
        aria-label={hintText}
        maxLength={maxLength}
        // Or the browser's profile keeps what was begun, also after a sign-out.
        autoComplete="off"
        onInput={controller.changed}
        {...controller.composition}
        onFocus={onFocus}
        onKeyDown={(event) => {
          isShiftDown.current = event.shiftKey;
        }}
        data-testid="chatComposerInput"
      />
    </div>
  );
}

function HoldToTalkButton({ input, enabled }: { input: ChatInput; enabled: boolean }) {
  const finger = useRef<{ readonly id: number; readonly from: number }>(undefined);
  const { recording } = input;
  const isArmed = recording?.cancelArmed === true;

  const isAway = ({ clientY }: PointerEvent) =>
    finger.current !== undefined && finger.current.from - clientY > cancelDistance;
  const release = (event: PointerEvent, isTaken: boolean) => {
    if (event.pointerId !== finger.current?.id) return;
    const cancelled = isTaken || isAway(event);
    finger.current = undefined;
    input.finishRecording(cancelled);
  };
  return (
    <button
      type="button"
      className={clsx(styles.talk, recording && styles.recording, isArmed && styles.cancelling)}
      aria-label="按住说话"
      disabled={!enabled && !recording}
      onPointerDown={(event) => {
        if (!enabled || finger.current) return;
        event.currentTarget.setPointerCapture(event.pointerId);
        finger.current = { id: event.pointerId, from: event.clientY };
        input.startRecording();
      }}
      onPointerMove={(event) => {
        if (event.pointerId === finger.current?.id) input.armRecordingCancel(isAway(event));
      }}
      onPointerUp={(event) => release(event, false)}
      // The system has taken the finger, for a call for instance.
      onPointerCancel={(event) => release(event, true)}
      onContextMenu={(event) => event.preventDefault()}
      data-testid="chatComposerHoldToTalk"
    >
      {recording ? (isArmed ? '松开 取消' : '松开 发送') : '按住 说话'}
    </button>
  );
}

/** Whoever slides further up than this while talking throws the recording away. */
const cancelDistance = 54;

function ActionPanel({
  actions,
  isOpen,
}: {
  actions: readonly CorvaneChatComposerAction[];
  isOpen: boolean;
}) {
  return (
    <div className={styles.tiles} inert={!isOpen}>
      {actions.map(({ label, icon, onTap }) => (
        <CorvanePressable key={label} className={styles.action} onPressed={onTap}>
          <span className={styles.tile}>
            <CorvaneIcon icon={icon} size={28} />
          </span>
          <span className={styles.actionLabel}>{label}</span>
        </CorvanePressable>
      ))}
    </div>
  );
}
