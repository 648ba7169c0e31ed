import type { SupportAttachment } from '#api/support-chat-models.ts';
import { StateError } from '#core/errors/state-error.ts';
import { type ChosenFile, type MediaTools, Preparations, prepareChosen } from '#core/media/chosen-media.ts';
import type { SupportPendingMessage } from '../domain/support-chat-repository.ts';
import type { SupportChatLocalStore } from './support-chat-local-store.ts';
import type { SupportFiles } from './support-files.ts';

interface MediaPreparationParts extends MediaTools {
  readonly store: SupportChatLocalStore;
  readonly files: SupportFiles;
}

export type PrepareMedia = (
  conversationId: string,
  written: SupportPendingMessage,
) => Promise<SupportPendingMessage>;

/**
 * Makes what somebody has chosen ready to be sent, and stores it in place of that. Until this has succeeded, a later start
 * finds it as it was. Fails if the message was given up meanwhile.
 */
export function mediaPreparation(parts: MediaPreparationParts): PrepareMedia {
  const { store, files } = parts;
  const preparations = new Preparations<SupportPendingMessage>();
  const find = async (conversationId: string, id: string) =>
    (await store.pending(conversationId)).find(({ clientMessageId }) => clientMessageId === id);
  const prepare = async (conversationId: string, id: string) => {
    const written = await find(conversationId, id);
    if (!written) throw new StateError('消息已删除');
    const { isOriginal, deaths = 0, ...message } = written;
    const { attachment } = message;
    if (!isOriginal || !attachment) return written;
    const original = { ...message, isOriginal };
    // Stays there if the app is killed now.
    await store.replacePending({ ...original, deaths: deaths + 1 });
    try {
      const ready = await prepareChosen(
        { type: attachment.mediaType, deaths },
        () => files.chosen.read(attachment.path),
        (chosen) => makeReady(parts, attachment, chosen),
      );
      const prepared = { ...message, attachment: ready };
      if (!(await store.replacePending(prepared))) throw new StateError('消息已删除');
      return prepared;
    } catch (error) {
      await store.replacePending(original);
      throw error;
    }
  };
  return async (conversationId, written) => {
    const { clientMessageId, attachment, isOriginal } = written;
    if (!isOriginal || !attachment) return written;
    const current = await find(conversationId, clientMessageId);
    // What has become ready since its sender looked waits for no turn.
    if (current && !current.isOriginal) return current;
    return preparations.run(clientMessageId, attachment.mediaType, () =>
      prepare(conversationId, clientMessageId),
    );
  };
}

async function makeReady(
  { files, adoptPicture, describeVideo }: MediaPreparationParts,
  attachment: SupportAttachment,
  { file, cover }: ChosenFile,
): Promise<SupportAttachment> {
  const { mediaType, durationSeconds } = attachment;
  if (mediaType === 'AUDIO') return attachment;
  if (mediaType === 'IMAGE') {
    await files.replace(attachment, (await adoptPicture(file)).path);
    return attachment;
  }
  const video = await describeVideo({ file, cover, durationSeconds });
  return {
    ...attachment,
    durationSeconds: video.durationSeconds,
    thumbnailPath: await files.takeCover(attachment, video.thumbnailPath),
  };
}
