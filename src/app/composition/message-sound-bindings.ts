import { messageSoundsProvider } from '#core/alerts/message-sounds.ts';
import { AssetChatMessageSoundPlayer } from '#features/messages/data/chat-message-sound-player.ts';
import { chatMessageSoundPreferencesProvider } from '#features/messages/providers.ts';
import { type Binding, fillWith, overrideWith } from '#runtime/providers/index.ts';
import { startupLoadsProvider } from '#shared/application/feature-slots.ts';

/** What is heard and felt of messages. */
export const messageSoundBindings: readonly Binding[] = [
  overrideWith(
    messageSoundsProvider,
    (ref) => new AssetChatMessageSoundPlayer(() => ref.read(chatMessageSoundPreferencesProvider)),
  ),
  fillWith(startupLoadsProvider, (ref) => () => ref.notifier(chatMessageSoundPreferencesProvider).load()),
];
