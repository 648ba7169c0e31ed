import { files } from '#platform/files/index.ts';
import { Broadcast } from '#runtime/broadcast.ts';
import { type LifecycleState, lifecycle } from '#runtime/lifecycle.ts';

interface Playing {
  readonly id: string;
  readonly player: HTMLAudioElement;
  isHeard: boolean;
}

/** Plays the voice messages of all chats, one at a time. It outlives their rows, which come and go as one scrolls. */
export class CorvaneChatVoicePlaybackCoordinator {
  #current: Playing | undefined;
  readonly #changes = new Broadcast();

  readonly listen = this.#changes.listen;

  constructor(visibility: { listen(listener: (state: LifecycleState) => void): unknown } = lifecycle) {
    visibility.listen((state) => {
      if (state === 'paused') this.stop();
    });
  }

  stateOf(id: string): 'idle' | 'loading' | 'playing' {
    if (this.#current?.id !== id) return 'idle';
    return this.#current.isHeard ? 'playing' : 'loading';
  }

  /** Plays a message from its start, or stops it. Fails if its file can't be had or played. */
  async toggle(id: string, loadPath: () => Promise<string>): Promise<void> {
    const before = this.#current;
    if (before?.id === id && !before.isHeard) return;
    this.stop();
    if (before?.id === id) return;

    // Made at once, while the tap still counts as one: the browser plays nothing that nobody asked for.
    const playing: Playing = { id, player: new Audio(), isHeard: false };
    this.#current = playing;
    this.#changes.emit();
    try {
      const file = await files.read(await loadPath());
      if (this.#current !== playing) return;
      if (!file) throw new TypeError('The voice message has no file');
      await this.#play(playing, file);
    } catch (error) {
      // A message that was stopped while it began has not failed.
      if (this.#current !== playing) return;
      this.stop();
      throw error;
    }
  }

  /** Silences whatever plays: somebody begins to speak, or has left the chat. */
  stop(): void {
    const playing = this.#current;
    if (!playing) return;
    this.#current = undefined;
    playing.player.pause();
    URL.revokeObjectURL(playing.player.src);
    this.#changes.emit();
  }

  async #play(playing: Playing, file: File) {
    const { player } = playing;
    const end = () => {
      if (this.#current === playing) this.stop();
    };
    player.addEventListener('ended', end);
    // A call or another app has taken the loudspeaker.
    player.addEventListener('pause', end);
    player.src = URL.createObjectURL(file);
    await player.play();
    if (this.#current !== playing) return;
    playing.isHeard = true;
    this.#changes.emit();
  }
}

export const chatVoicePlayback = new CorvaneChatVoicePlaybackCoordinator();
