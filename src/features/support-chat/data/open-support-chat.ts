import { signedInEndpoint } from '#api/deferred-endpoint.ts';
import type { Backend } from '#api/endpoints.ts';
import { SupportChatApi } from '#api/support-chat-api.ts';
import { AccountDatabase } from '#core/chat/account-database.ts';
import { conversationDatabase } from '#core/chat/conversation-database.ts';
import { adoptChatPicture } from '#core/media/chat-album.ts';
import { describeChatVideo } from '#core/media/chat-video.ts';
import type { MediaTools } from '#core/media/chosen-media.ts';
import { tryAll } from '#core/session/sign-out.ts';
import { files } from '#platform/files/index.ts';
import { RemoteSupportChatRepository, type SupportChatParts } from './remote-support-chat-repository.ts';
import { SupportChatLocalStore } from './support-chat-local-store.ts';
import { folderOf } from './support-files.ts';

/** Its `authorized` runs as this account only. */
type AccountParts = Backend & Omit<SupportChatParts, 'api' | 'database' | 'files' | keyof MediaTools>;

/** Opens the support chat of an account with everything that this device has for it. */
export const openSupportChat = ({ endpoint, authorized, ...parts }: AccountParts) =>
  new RemoteSupportChatRepository({
    ...parts,
    api: signedInEndpoint(async () => endpoint(SupportChatApi), authorized),
    database: conversationDatabase,
    files,
    adoptPicture: adoptChatPicture,
    describeVideo: (video) => describeChatVideo(video, Math.ceil),
  });

/** Removes the support chat of an account from this device. */
export const removeSupportChatOf = (accountId: string, on = { database: conversationDatabase, files }) =>
  tryAll([
    () => new SupportChatLocalStore(new AccountDatabase(on.database, accountId)).clearAccount(),
    // Last: whoever still writes a file looks for its message afterwards.
    () => on.files.remove(folderOf(accountId)),
  ]);
