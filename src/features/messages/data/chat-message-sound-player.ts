import sentSound from '#assets/chat/message-sent.mp3';
import notificationSound from '#assets/chat/notification.mp3';
import type { MessageSounds } from '#core/alerts/message-sounds.ts';
import { mediumImpact } from '#runtime/haptics.ts';
import { lifecycle } from '#runtime/lifecycle.ts';
import type { ChatMessageSoundSwitches } from '../application/chat-message-sound-preferences.ts';

/** Lets messages be heard and felt: only what the person wants, and only while the app is in front. */
export class AssetChatMessageSoundPlayer implements MessageSounds {
  readonly #switches: () => ChatMessageSoundSwitches;
  readonly #incoming = new SoundEffect(notificationSound, 700);
  readonly #sent = new SoundEffect(sentSound, 120);

  constructor(switches: () => ChatMessageSoundSwitches) {
    this.#switches = switches;
  }

  playIncomingMessage(): void {
    this.#incoming.play(() => this.#may('incomingSoundEnabled'));
  }

  playMessageSent(): void {
    this.#sent.play(() => this.#may('sentSoundEnabled'));
  }

  vibrateIncomingMessage(): void {
    if (this.#may('incomingVibrationEnabled')) mediumImpact();
  }

  #may(name: keyof ChatMessageSoundSwitches) {
    return this.#switches()[name] && lifecycle.state === 'resumed';
  }
}

/** A short sound. Those that would come right after each other are heard once. */
class SoundEffect {
  readonly #address: string;
  readonly #pauseMs: number;
  #lastAttempt = Number.NEGATIVE_INFINITY;
  #loading: Promise<HTMLAudioElement> | undefined;

  constructor(address: string, pauseMs: number) {
    this.#address = address;
    this.#pauseMs = pauseMs;
  }

  play(isWanted: () => boolean): void {
    const now = performance.now();
    if (!isWanted() || now - this.#lastAttempt < this.#pauseMs) return;
    this.#lastAttempt = now;
    this.#loading ??= load(this.#address);
    this.#loading
      .then((sound) => {
        // It may have been switched off, or the app left, while the sound was loading.
        if (!isWanted()) return;
        sound.currentTime = 0;
        return sound.play();
      })
      .catch(() => {
        this.#loading = undefined;
      });
  }
}

/** Fetched by us: in a mobile network the browser itself loads no sound before it is played. */
async function load(address: string): Promise<HTMLAudioElement> {
  const sound = await (await fetch(address)).blob();
  return new Audio(URL.createObjectURL(sound));
}
