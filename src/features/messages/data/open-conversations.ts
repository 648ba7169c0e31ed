/*
 * Builds the conversation repository of one account by joining the caller's parts with the
 * device's database, files, secure storage and media tools. One conversations endpoint serves both
 * ordinary calls, wrapped so that they run signed in, and large videos, which take their token
 * directly.
 */
import { parseApiModel } from '#api/client/envelope.ts';
import { ConversationsApi } from '#api/conversations-api.ts';
import { ConversationMessageModel } from '#api/conversations-models.ts';
import { signedInEndpoint } from '#api/deferred-endpoint.ts';
import type { Backend } from '#api/endpoints.ts';
import { conversationDatabase } from '#core/chat/conversation-database.ts';
import { adoptChatPicture } from '#core/media/chat-album.ts';
import { describeChatVideo } from '#core/media/chat-video.ts';
import type { MediaTools } from '#core/media/chosen-media.ts';
import { uploadImages } from '#core/media/upload-image-preprocessor.ts';
import { files } from '#platform/files/index.ts';
import { secureStorage } from '#platform/secure-storage/index.ts';
import { type ConversationParts, RemoteConversationRepository } from './remote-conversation-repository.ts';

/** Its `authorized` runs as this account only. */
type AccountParts = Backend &
  Omit<
    ConversationParts,
    'api' | 'database' | 'files' | 'images' | 'secureStorage' | 'sendLargeVideo' | keyof MediaTools
  >;

/** Opens the conversations of an account with everything that this device has for them. */
export function openConversations({ endpoint, authorized, ...parts }: AccountParts) {
  const conversations = endpoint(ConversationsApi);
  // The caller's parts are spread first, so the entries named below win over any of the same name.
  return new RemoteConversationRepository({
    ...parts,
    api: signedInEndpoint(async () => conversations, authorized),
    // The signal goes into creating the upload, while the remaining options go to the send itself.
    // A reply that can't be parsed rejects within the authorized call.
    sendLargeVideo: (conversationId, video, durationSeconds, { signal, ...options }) =>
      authorized(async (token) => {
        const upload = conversations.videoUpload(token, conversationId, signal);
        return parseApiModel(
          await upload.send(durationSeconds, video, options),
          ConversationMessageModel.fromJson,
        );
      }),
    database: conversationDatabase,
    files,
    secureStorage,
    images: uploadImages,
    adoptPicture: adoptChatPicture,
    // Handed over as a function: it drops the fraction, 12.9 becoming 12.
    describeVideo: (video) => describeChatVideo(video, Math.trunc),
  });
}
