import { useEffect, useEffectEvent, useRef, useState } from 'react';
import { errorText } from '#core/errors/error-text.ts';
import { chatVoicePlayback } from '#core/media/voice/chat-voice-playback.ts';
import { ChatVoiceRecorder } from '#core/media/voice/chat-voice-recorder.ts';
import { files } from '#platform/files/index.ts';
import { pageDrawn } from '#runtime/frames.ts';
import { selectionClick } from '#runtime/haptics.ts';
import { type LifecycleState, lifecycle } from '#runtime/lifecycle.ts';
import { useRoute } from '#runtime/navigation/index.ts';
import { CorvaneToast } from '../toast/corvane-toast.ts';
import { useUnsentNotice } from './use-unsent-notice.ts';

/** A voice message in a file, which belongs to whoever receives it. */
export interface ChatVoiceRecording {
  readonly path: string;
  readonly file: File;
  /** Whole seconds, from 1 to 60. */
  readonly seconds: number;
}

export interface VoiceCaptureOptions {
  /** Why the microphone is needed, as the person reads it. */
  readonly purpose: string;
  readonly startFailure: string;
  readonly sendFailure: string;
  /** Sends it, and removes the file in the end. */
  readonly onRecorded: (recording: ChatVoiceRecording) => Promise<unknown>;
}

/** A recording that runs, as the overlay shows it. */
export interface RunningRecording {
  readonly recorder: ChatVoiceRecorder;
  /** Letting go would discard it. */
  readonly cancelArmed: boolean;
}

const leastBytes = 512;

/** Holds a recorder for as long as a finger holds the button for talking. */
export function useVoiceCapture(options: VoiceCaptureOptions | undefined) {
  const route = useRoute();
  const tellUnsent = useUnsentNotice();
  const [recording, setRecording] = useState<RunningRecording>();
  // The finger may lift before the recording has been drawn.
  const running = useRef<{ readonly recorder: ChatVoiceRecorder; readonly started: Promise<void> }>(
    undefined,
  );
  const isLossUntold = useRef(false);

  const show = (failure: string | undefined) => {
    if (failure !== undefined && route.isOpen()) CorvaneToast.info(failure);
  };

  /** Sends what was said, or discards it. */
  const finish = async (cancelled: boolean) => {
    const ending = running.current;
    if (!ending || !options) return;
    running.current = undefined;
    setRecording(undefined);
    if (cancelled) return ending.recorder.cancel();
    try {
      await ending.started;
    } catch {
      return show(options.startFailure);
    }
    try {
      const { file, seconds } = await ending.recorder.stop();
      if (seconds < 1 || file.size < leastBytes) return show('说话时间太短');
      const path = files.temporary('ogg');
      await files.write(path, file);
      await options.onRecorded({ path, file: new File([file], path), seconds: Math.floor(seconds) });
    } catch (error) {
      tellUnsent(errorText(error, options.sendFailure, []));
    }
  };

  /** Nothing of it is sent. Whoever was still talking learns that as soon as they see the app. */
  const interrupt = () => {
    if (!running.current) return;
    isLossUntold.current = recording?.cancelArmed !== true;
    void finish(true);
    tellOfLoss();
  };
  const tellOfLoss = () => {
    if (!isLossUntold.current || lifecycle.state !== 'resumed') return;
    isLossUntold.current = false;
    show('录音已中断，请重新录制');
  };

  const end = useEffectEvent((recorder: ChatVoiceRecorder, reason: 'limit' | 'lost' | 'failure') => {
    if (running.current?.recorder !== recorder) return;
    if (reason === 'lost') return interrupt();
    void finish(reason === 'failure' || recording?.cancelArmed === true);
    if (reason === 'failure') show(options?.startFailure);
  });

  const start = () => {
    if (running.current || !options) return;
    selectionClick();
    chatVoicePlayback.stop();
    const recorder: ChatVoiceRecorder = new ChatVoiceRecorder({
      onLimit: () => end(recorder, 'limit'),
      onLost: () => end(recorder, 'lost'),
      onFailed: () => end(recorder, 'failure'),
    });
    // Opening the microphone takes a moment, in which the page would stand still.
    const started = pageDrawn().then(() => recorder.start());
    started.catch(() => end(recorder, 'failure'));
    running.current = { recorder, started };
    setRecording({ recorder, cancelArmed: false });
  };

  const armCancel = (cancelArmed: boolean) => {
    if (!recording || recording.cancelArmed === cancelArmed) return;
    selectionClick();
    setRecording({ ...recording, cancelArmed });
  };

  const follow = useEffectEvent((state: LifecycleState) =>
    state === 'resumed' ? tellOfLoss() : interrupt(),
  );
  useEffect(() => lifecycle.listen((state) => follow(state)), []);
  useEffect(
    () => () => {
      running.current?.recorder.cancel();
      running.current = undefined;
      chatVoicePlayback.stop();
    },
    [],
  );

  return { recording, start, armCancel, finish };
}
