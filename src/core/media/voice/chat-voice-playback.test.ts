/*
 * Checks that a voice message survives the `inactive` state of the app and is stopped by `paused`.
 */
import { expect, test, vi } from 'vitest';
import { Broadcast } from '#runtime/broadcast.ts';
import type { LifecycleState } from '#runtime/lifecycle.ts';
import { CorvaneChatVoicePlaybackCoordinator } from './chat-voice-playback.ts';

test('a voice goes on beneath the notifications, and ends when nobody sees the app', () => {
  vi.stubGlobal(
    'Audio',
    class {
      pause() {}
    },
  );
  const app = new Broadcast<LifecycleState>();
  const playback = new CorvaneChatVoicePlaybackCoordinator(app);
  // The path never arrives, so the message stays at `loading` until something stops it.
  void playback.toggle('voice', () => new Promise(() => {}));
  app.emit('inactive');
  expect(playback.stateOf('voice')).toBe('loading');
  app.emit('paused');
  expect(playback.stateOf('voice')).toBe('idle');
  vi.unstubAllGlobals();
});
