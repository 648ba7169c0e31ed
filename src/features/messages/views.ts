/** What other features draw with. */
export { useChatWith } from './presentation/open-chat-with.ts';
