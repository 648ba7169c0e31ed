/*
 * Keeps three on/off switches for message sounds and vibration in memory and mirrors them in
 * secure storage. `build` starts with them on, `load` lays the stored values over that, and `set`
 * changes the state first and writes afterwards. The incoming sound is also passed to the alert
 * coordinator, after a load and after each change of it, an undone one included.
 */
import { chatMessageAlertCoordinatorProvider } from '#core/alerts/chat-message-alerts.ts';
import { secureStorage } from '#platform/secure-storage/index.ts';
import { KeyedQueue } from '#runtime/async/keyed-queue.ts';
import { Notifier, notifier } from '#runtime/providers/index.ts';

export interface ChatMessageSoundSwitches {
  readonly incomingSoundEnabled: boolean;
  readonly sentSoundEnabled: boolean;
  readonly incomingVibrationEnabled: boolean;
}

type Switch = keyof ChatMessageSoundSwitches;

const keys: Record<Switch, string> = {
  incomingSoundEnabled: 'chat.sound.incoming.enabled',
  sentSoundEnabled: 'chat.sound.sent.enabled',
  incomingVibrationEnabled: 'chat.vibration.incoming.enabled',
};

/** Which messages may be heard and felt on this device. All may, until somebody says otherwise. */
export class ChatMessageSoundPreferences extends Notifier<ChatMessageSoundSwitches> {
  readonly #writes = new KeyedQueue<Switch>();

  build(): ChatMessageSoundSwitches {
    return { incomingSoundEnabled: true, sentSoundEnabled: true, incomingVibrationEnabled: true };
  }

  /** Reads what was chosen at an earlier start. */
  async load(): Promise<void> {
    // Anything but the text `false` counts as on, so a key that was never written leaves its
    // switch on.
    const read = async (name: Switch) => [name, (await secureStorage.read(keys[name])) !== 'false'] as const;
    const names = Object.keys(keys) as Switch[];
    // One failing read rejects the whole `Promise.all`; the empty list then changes nothing in the
    // state.
    const stored = await Promise.all(names.map(read)).catch(() => []);
    this.state = { ...this.state, ...Object.fromEntries(stored) };
    this.#tellHost();
  }

  /** Shows at once, and comes back if it can't be stored. */
  async set(name: Switch, enabled: boolean): Promise<void> {
    if (this.state[name] === enabled) return;
    this.#change(name, enabled);
    try {
      await this.#writes.run(name, () => secureStorage.write(keys[name], String(enabled)));
    } catch (error) {
      // Undone only while the switch still shows this call's value: if switching off fails after
      // it was switched on again, it stays on.
      if (this.state[name] === enabled) this.#change(name, !enabled);
      throw error;
    }
  }

  #change(name: Switch, enabled: boolean) {
    this.state = { ...this.state, [name]: enabled };
    if (name === 'incomingSoundEnabled') this.#tellHost();
  }

  /** The phone alerts while the app doesn't. */
  #tellHost() {
    const alerts = this.ref.read(chatMessageAlertCoordinatorProvider);
    void alerts.setIncomingSoundEnabled(this.state.incomingSoundEnabled);
  }
}

export const chatMessageSoundPreferencesProvider = notifier(
  'chatMessageSoundPreferences',
  () => new ChatMessageSoundPreferences(),
  { keep: true },
);
