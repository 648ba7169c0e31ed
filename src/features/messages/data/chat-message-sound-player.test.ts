import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { lifecycle } from '#runtime/lifecycle.ts';
import { AssetChatMessageSoundPlayer } from './chat-message-sound-player.ts';

/**
 * Shared by every `Audio` that is made, so it counts plays across all sounds and has to be cleared
 * before each test.
 */
const play = vi.fn(async () => {});

beforeEach(() => {
  vi.useFakeTimers();
  play.mockClear();
  vi.stubGlobal(
    'Audio',
    class {
      currentTime = 0;
      play = play;
    },
  );
  vi.stubGlobal('fetch', async () => new Response('sound'));
});
afterEach(() => {
  vi.useRealTimers();
  vi.unstubAllGlobals();
  vi.restoreAllMocks();
});

const allOn = { incomingSoundEnabled: true, sentSoundEnabled: true, incomingVibrationEnabled: true };

test('messages that come right after each other sound once', async () => {
  const player = new AssetChatMessageSoundPlayer(() => allOn);
  // The calls come at 0, 500 and 800 ms, against a pause of 700 ms. The second is dropped and
  // doesn't restart the pause, so the third, 800 ms after the first, is heard: two plays.
  for (const pause of [0, 500, 300]) {
    await vi.advanceTimersByTimeAsync(pause);
    player.playIncomingMessage();
  }
  await vi.runAllTimersAsync();
  expect(play).toHaveBeenCalledTimes(2);
});

test('nothing sounds in the background, or when it was switched off while the sound was loading', async () => {
  let switches = allOn;
  const player = new AssetChatMessageSoundPlayer(() => switches);
  const state = vi.spyOn(lifecycle, 'state', 'get').mockReturnValue('paused');
  // Refused while paused, and without counting as an attempt; otherwise the next call would fall
  // into the pause and never reach the loading that this test is about.
  player.playMessageSent();
  state.mockReturnValue('resumed');
  player.playMessageSent();
  // The second call has passed its first check by now, so only the check after loading can still
  // keep it silent.
  switches = { ...allOn, sentSoundEnabled: false };
  await vi.runAllTimersAsync();
  expect(play).not.toHaveBeenCalled();
});
