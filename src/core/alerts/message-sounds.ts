import { provider } from '#runtime/providers/index.ts';

/** Each of them heeds the person's settings, and is silent in the background. */
export interface MessageSounds {
  playIncomingMessage(): unknown;
  vibrateIncomingMessage(): unknown;
  playMessageSent(): unknown;
}

const silence: MessageSounds = {
  playIncomingMessage() {},
  vibrateIncomingMessage() {},
  playMessageSent() {},
};

export const messageSoundsProvider = provider<MessageSounds>('messageSounds', () => silence, { keep: true });
