/*
 * Keeps videos in memory while they come in, one record per upload, shared by the routes of each
 * collection that another area opens with takeUploads. A client begins an upload, sends parts in
 * whatever order, and completes it once the joined parts match the checksum it gave at the start.
 * Until then the answers list the stored parts, so a client can tell which to send after a break.
 * What finish returns is kept as the message, and its presence is what marks an upload as
 * completed.
 */
import { createHash, randomUUID } from 'node:crypto';
import type { Context } from 'hono';
import type { WireOf } from '#api/json/index.ts';
import type { ConversationUploadModel } from '#api/uploads/conversation-upload-models.ts';
import type { Area } from '../area.ts';
import { Refusal, succeed } from '../envelope.ts';
import { type DemoAccount, sessions } from './sessions.ts';

/**
 * Announced to the client, which gets a part count from it: a file of 12 MiB gives 12 / 5 = 2.4,
 * rounded up to 3 parts.
 */
const partSizeBytes = 5 * 1024 * 1024;

/** A video that comes in parts. */
interface DemoUpload {
  readonly id: string;
  readonly owner: DemoAccount;
  readonly clientMessageId: string;
  readonly fileSizeBytes: number;
  readonly fileSha256: string;
  readonly durationSeconds: number;
  readonly mimeType: string;
  /**
   * Keyed by part number, but a Map iterates in order of arrival, so bytesOf has to sort before
   * joining.
   */
  readonly parts: Map<number, Buffer>;
  /** What became of the whole video: in a chat, the message. */
  message?: object;
}

/** Takes large videos part by part, and goes on where an earlier attempt stopped. */
export const uploads = {
  name: 'uploads',
  open({ api, use }) {
    const { accountOf } = use(sessions);
    const all: DemoUpload[] = [];

    const find = (c: Context, isMeant: (upload: DemoUpload) => boolean) => {
      const owner = accountOf(c);
      // Somebody else's upload gets the same 404 as one that doesn't exist.
      const upload = all.find((candidate) => candidate.owner === owner && isMeant(candidate));
      if (!upload) throw new Refusal(404, 'UPLOAD_NOT_FOUND', '上传任务不存在');
      return upload;
    };

    /** Opens a collection of uploads; `finish` makes of a whole video what the client gets for it. */
    const takeUploads = (
      collection: string,
      finish: (upload: DemoUpload, c: Context) => object | Promise<object>,
    ) => {
      const named = (c: Context) => find(c, ({ id }) => id === c.req.param('uploadId'));

      api.post(collection, async (c) => {
        const owner = accountOf(c);
        const video = await c.req.json();
        const isSame = ({ clientMessageId, fileSha256 }: DemoUpload) =>
          clientMessageId === video.clientMessageId && fileSha256 === video.fileSha256;
        // The same account with the same message id and checksum goes on with its unfinished
        // upload, parts included. A completed one doesn't match, so the same request then begins
        // anew.
        const begun = all.find((upload) => upload.owner === owner && !upload.message && isSame(upload));
        // The body is spread first, so that the id, owner and parts set here win over fields of
        // the same name in it.
        const upload = begun ?? { ...video, id: randomUUID(), owner, parts: new Map() };
        if (!begun) all.push(upload);
        return succeed(c, describe(upload));
      });
      api.post(`${collection}/deferred`, async (c) => {
        const { clientMessageId } = await c.req.json();
        return succeed(c, describe(find(c, (upload) => upload.clientMessageId === clientMessageId)));
      });
      api.get(`${collection}/:uploadId`, (c) => succeed(c, describe(named(c))));
      api.post(`${collection}/:uploadId/parts/:number`, async (c) => {
        const upload = named(c);
        const { file, fileSha256 } = await c.req.parseBody();
        const bytes = Buffer.from(await (file as File).arrayBuffer());
        // Checked before storing: a damaged part leaves whatever was stored under its number as it
        // was.
        if (sha256([bytes]) !== fileSha256) throw new Refusal(400, 'PART_DAMAGED', '分片校验失败，请重试');
        upload.parts.set(Number(c.req.param('number')), bytes);
        return succeed(c, describe(upload));
      });
      api.post(`${collection}/:uploadId/complete`, async (c) => {
        const upload = named(c);
        // A missing part changes the checksum of the whole as well. The stored parts stay, so the
        // client can send the rest and complete again.
        if (sha256(bytesOf(upload)) !== upload.fileSha256) {
          throw new Refusal(409, 'UPLOAD_INCOMPLETE', '视频尚未上传完整');
        }
        // Once a message is set, completing again returns it without running finish a second time.
        upload.message ??= await finish(upload, c);
        return succeed(c, upload.message);
      });
    };

    return {
      takeUploads,
      actions: {
        /** The SHA-256 of all that came of a video. */
        checksum: (clientMessageId: string) => {
          const upload = all.find((candidate) => candidate.clientMessageId === clientMessageId);
          return upload && sha256(bytesOf(upload));
        },
      },
    };
  },
} satisfies Area;

function describe({ id, fileSizeBytes, parts, message }: DemoUpload): WireOf<typeof ConversationUploadModel> {
  return {
    uploadId: id,
    status: message ? 'COMPLETED' : 'UPLOADING',
    partSizeBytes,
    partCount: Math.ceil(fileSizeBytes / partSizeBytes),
    uploadedParts: [...parts].map(([partNumber, bytes]) => ({
      partNumber,
      fileSizeBytes: bytes.length,
      fileSha256: sha256([bytes]),
    })),
    message: message as WireOf<typeof ConversationUploadModel>['message'],
  };
}

/**
 * Sorts a copy by number, so parts that came as 10, 2, 1 are joined as 1, 2, 10.
 */
const bytesOf = ({ parts }: DemoUpload) =>
  [...parts].sort(([one], [other]) => one - other).map(([, bytes]) => bytes);

export const uploadedBytes = (upload: DemoUpload) => new Uint8Array(Buffer.concat(bytesOf(upload)));

function sha256(pieces: readonly Buffer[]) {
  const hash = createHash('sha256');
  for (const piece of pieces) hash.update(piece);
  return hash.digest('hex');
}
