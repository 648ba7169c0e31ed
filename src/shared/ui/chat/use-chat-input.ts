import { useState } from 'react';
import { putKeyboardAway } from '#runtime/put-keyboard-away.ts';
import type { ChatTextController } from './chat-text-controller.ts';

/** A voice message in a file, which belongs to whoever receives it. */
export interface ChatVoiceRecording {
  readonly path: string;
  /** Whole seconds, from 1 to 60. */
  readonly seconds: number;
}

export interface ChatInputOptions {
  readonly controller: ChatTextController;
  /** Offers to talk instead of typing. */
  readonly voice?: {
    /** Why the microphone is needed, as the person reads it. */
    readonly purpose: string;
    readonly startFailure: string;
    readonly sendFailure: string;
    /** Sends it, and removes the file in the end. */
    readonly onRecorded: (recording: ChatVoiceRecording) => Promise<unknown>;
  };
  /** A panel has opened: the newest message should stay in sight. */
  readonly onPanelOpened?: () => void;
}

/** What stands below a chat besides the text: at most one of the panels, or the button for talking. */
export interface ChatInput {
  readonly panel: 'actions' | 'emoji' | undefined;
  readonly voiceMode: boolean;
  readonly recording: boolean;
  /** Letting go would discard the recording. */
  readonly recordingCancelled: boolean;
  /** Without it the chat takes no voice messages. */
  readonly toggleVoiceMode: (() => void) | undefined;
  readonly toggleActions: () => void;
  readonly toggleEmoji: () => void;
  /** Call it when a finger comes down on the messages. */
  readonly closePanels: () => void;
  readonly startRecording: () => void;
  readonly setRecordingCancelled: (cancelled: boolean) => void;
  /** Ends a recording, if one runs: sends it, or discards it. */
  readonly finishRecording: (cancelled: boolean) => void;
}

/** The state of a `CorvaneChatComposer` with panels and voice, for the page around it. */
export function useChatInput({ controller, voice, onPanelOpened }: ChatInputOptions): ChatInput {
  const [panel, setPanel] = useState<ChatInput['panel']>();
  const [voiceMode, setVoiceMode] = useState(false);

  const open = (next: 'actions' | 'emoji') => {
    putKeyboardAway();
    setPanel(next);
    onPanelOpened?.();
  };
  return {
    panel,
    voiceMode,
    recording: false,
    recordingCancelled: false,
    toggleVoiceMode:
      voice &&
      (() => {
        putKeyboardAway();
        setPanel(undefined);
        setVoiceMode(!voiceMode);
      }),
    toggleActions: () => (panel === 'actions' ? setPanel(undefined) : open('actions')),
    toggleEmoji() {
      if (panel === 'emoji') {
        setPanel(undefined);
        controller.focus();
      } else {
        setVoiceMode(false);
        open('emoji');
      }
    },
    closePanels: () => setPanel(undefined),
    startRecording() {},
    setRecordingCancelled() {},
    finishRecording() {},
  };
}
