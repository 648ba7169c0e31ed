import { useState } from 'react';
import { appPermissionsProvider } from '#core/permissions/app-permissions.ts';
import { useRoute } from '#runtime/navigation/index.ts';
import { useProviders } from '#runtime/providers/index.ts';
import { putKeyboardAway } from '#runtime/put-keyboard-away.ts';
import { CorvaneToast } from '../toast/corvane-toast.ts';
import type { ChatTextController } from './chat-text-controller.ts';
import { type RunningRecording, useVoiceCapture, type VoiceCaptureOptions } from './use-voice-capture.ts';

interface ChatInputOptions {
  readonly controller: ChatTextController;
  /** Offers to talk instead of typing. */
  readonly voice?: VoiceCaptureOptions;
  /** A panel has opened: the newest message should stay in sight. */
  readonly onPanelOpened?: () => void;
}

/** What stands below a chat besides the text: at most one of the panels, or the button for talking. */
export interface ChatInput {
  readonly panel: 'actions' | 'emoji' | undefined;
  /** How the panel's room comes and goes: it may take the keyboard's place, or leave it to the keyboard. */
  readonly panelMotion: 'sliding' | 'afterKeyboard' | 'beforeKeyboard';
  readonly voiceMode: boolean;
  readonly recording: RunningRecording | undefined;
  /** Without it the chat takes no voice messages. */
  readonly toggleVoiceMode: (() => void) | undefined;
  readonly toggleActions: () => void;
  readonly toggleEmoji: () => void;
  readonly closePanels: () => void;
  /** The person begins to type. */
  readonly typeInstead: () => void;
  readonly startRecording: () => void;
  readonly armRecordingCancel: (armed: boolean) => void;
  /** Ends a recording, if one runs: sends it, or discards it. */
  readonly finishRecording: (cancelled: boolean) => void;
}

/** The state of a `CorvaneChatComposer` with panels and voice, for the page around it. */
export function useChatInput({ controller, voice, onPanelOpened }: ChatInputOptions): ChatInput {
  const providers = useProviders();
  const route = useRoute();
  const capture = useVoiceCapture(voice);
  const [{ panel, panelMotion, voiceMode }, setState] = useState<
    Pick<ChatInput, 'panel' | 'panelMotion' | 'voiceMode'>
  >({ panel: undefined, panelMotion: 'sliding', voiceMode: false });

  const open = (next: 'actions' | 'emoji') => {
    const panelMotion = isKeyboardOpen() ? 'afterKeyboard' : 'sliding';
    putKeyboardAway();
    setState({ panel: next, panelMotion, voiceMode: voiceMode && next === 'actions' });
    onPanelOpened?.();
  };
  const close = (panelMotion: ChatInput['panelMotion']) => {
    if (panel) setState({ panel: undefined, panelMotion, voiceMode });
  };

  const toggleVoiceMode = async () => {
    if (voiceMode) {
      void capture.finish(true);
    } else if (voice) {
      const isAllowed = await providers.read(appPermissionsProvider).microphone(voice.purpose);
      if (!route.isOpen()) return;
      if (!isAllowed) return CorvaneToast.info('请先允许麦克风权限');
    }
    putKeyboardAway();
    setState({ panel: undefined, panelMotion: 'sliding', voiceMode: !voiceMode });
  };

  return {
    panel,
    panelMotion,
    voiceMode,
    recording: capture.recording,
    toggleVoiceMode: voice && (() => void toggleVoiceMode()),
    toggleActions: () => (panel === 'actions' ? close('sliding') : open('actions')),
    // The field takes the panel's place by itself when it gets the focus.
    toggleEmoji: () => (panel === 'emoji' ? controller.focus() : open('emoji')),
    closePanels: () => close('sliding'),
    typeInstead: () => close('beforeKeyboard'),
    startRecording: capture.start,
    armRecordingCancel: capture.armCancel,
    finishRecording: (cancelled) => void capture.finish(cancelled),
  };
}

const isKeyboardOpen = () =>
  Number.parseFloat(document.documentElement.style.getPropertyValue('--keyboard-inset')) > 0;
