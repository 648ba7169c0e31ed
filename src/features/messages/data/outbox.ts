import {
  ApiConnectionException,
  ApiException,
  isSessionExpired,
  isUnanswered,
  OperationTimeoutException,
  VideoUploadTooLargeException,
} from '#api/client/errors.ts';
import type { ConversationMessageModel } from '#api/conversations-models.ts';
import { StateError } from '#core/errors/state-error.ts';
import { mediaNames, UnreadyMedia } from '#core/media/chosen-media.ts';
import { CoalescedRuns } from '#runtime/async/coalesced-runs.ts';
import { KeyedQueue } from '#runtime/async/keyed-queue.ts';
import type { MessageStore } from './message-store.ts';
import {
  type OutboxStore,
  type OutgoingJob,
  type OutgoingMessage,
  pauseBefore,
  payloadOf,
} from './outbox-store.ts';

/**
 * Sends one message, and returns what the backend made of it. Repeated with the same job, it sends nothing twice. The
 * signal ends what takes long.
 */
export type Transfer = (job: OutgoingJob, signal: AbortSignal) => Promise<ConversationMessageModel>;

interface OutboxParts {
  readonly jobs: OutboxStore;
  /** Makes the file of a message ready to be sent, if it has one. */
  readonly prepare: (clientMessageId: string) => Promise<unknown>;
  readonly messages: MessageStore;
  readonly transfer: Transfer;
  readonly onSent: (message: ConversationMessageModel, job: OutgoingJob) => void;
  /** It isn't tried again by itself. */
  readonly onRefused: (job: OutgoingJob) => void;
}

const longestRetryExponent = 8;
const storeFailurePauseMs = 30_000;
/** Texts wait no longer for a file that isn't ready, such as a video that the album fetches from far away. */
const longestFileWaitMs = 5_000;

/**
 * Sends what waits to be sent, each conversation's messages in their order, until all of it has arrived or was refused
 * for good. What is stored goes on after a restart.
 *
 * Nothing waits for a transfer but what is to be sent after it: meanwhile messages arrive, and the conversation may be
 * cleared. Videos, pictures and voices have a lane each: no other conversation waits for one.
 *
 * The staff's chat has a queue of its own, `RemoteSupportChatRepository`: what is wrong here may be wrong there.
 */
export class Outbox {
  readonly #parts: OutboxParts;
  readonly #drains = new CoalescedRuns();
  readonly #lanes = new KeyedQueue<string>();
  /** The client message ids of what is on its way in a lane or waits there. */
  readonly #inLanes = new Set<string>();
  /** Those of them that wait so long for their own file that others pass them. */
  readonly #late = new Set<string>();
  /** What the backend made of messages that have arrived but could not be stored: a video isn't sent twice for that. */
  readonly #answers = new Map<string, ConversationMessageModel>();
  /** What is on its way, and the moment until which it isn't ended. */
  readonly #transfers = new Map<AbortController, number>();
  /** How often the network has come back. */
  #recoveries = 0;
  #timer?: ReturnType<typeof setTimeout>;
  #isClosed = false;

  constructor(parts: OutboxParts) {
    this.#parts = parts;
  }

  /** Resolves when the messages are stored. */
  async add(...messages: readonly OutgoingMessage[]): Promise<readonly ConversationMessageModel[]> {
    const stored = await this.#parts.jobs.add(...messages);
    void this.drain();
    return stored;
  }

  /** Sends what is due. Never fails: the next call, or the next restart, goes on. */
  readonly drain = (): Promise<void> =>
    this.#drains.run(() => this.#drain().catch((error) => this.#postpone(error)));

  /** There is a network again: sends at once what only waited for that. */
  readonly hurry = async (): Promise<void> => {
    this.#recoveries += 1;
    await this.#parts.jobs.hurry().catch((error) => this.#postpone(error));
    await this.drain();
  };

  /**
   * The same, and ends what is on its way: it may wait for an answer that was lost with the old network. A network that
   * is only slow gets more time with each try.
   */
  readonly resend = (): Promise<void> => {
    for (const [transfer, until] of this.#transfers) {
      setTimeout(() => transfer.abort(), until - performance.now());
    }
    return this.hurry();
  };

  close() {
    this.#isClosed = true;
    clearTimeout(this.#timer);
  }

  async #drain() {
    clearTimeout(this.#timer);
    while (!this.#isClosed) {
      const jobs = (await this.#parts.jobs.readyOutgoingJobs([...this.#late])).filter(
        (job) => !this.#inLanes.has(job.client_message_id),
      );
      const due = jobs.filter((job) => pauseBefore(job) === 0);
      if (due.length === 0) {
        if (jobs.length > 0) this.#wakeIn(Math.min(...jobs.map(pauseBefore)));
        return;
      }
      for (const job of due) {
        if (job.message_type in mediaNames) this.#deliverInLane(job);
        else await this.#deliver(job);
      }
    }
  }

  /** The store itself has failed, on a full disk for instance. */
  #postpone(error: unknown) {
    if (this.#isClosed) return;
    console.warn('Messages wait to be sent', error);
    this.#wakeIn(storeFailurePauseMs);
  }

  #wakeIn(pauseMs: number) {
    clearTimeout(this.#timer);
    if (!this.#isClosed) this.#timer = setTimeout(() => void this.drain(), pauseMs);
  }

  #deliverInLane(job: OutgoingJob) {
    this.#inLanes.add(job.client_message_id);
    const preparing = this.#prepare(job);
    void preparing
      .catch(() => {})
      .then(() => this.#lanes.run(job.message_type, () => this.#deliver(job, preparing)))
      .finally(() => this.#inLanes.delete(job.client_message_id))
      .then(this.drain, (error) => this.#postpone(error));
  }

  /** Returns the job of a file as it is once that is ready. */
  async #prepare(job: OutgoingJob): Promise<OutgoingJob> {
    if (!payloadOf(job)?.isOriginal) return job;
    const { jobs, prepare } = this.#parts;
    const id = job.client_message_id;
    // Its message shows that something is done, but nothing is sent: it can still be deleted.
    await jobs.updateOutgoingJob(id, { ...underWay(job), state: 'QUEUED' });
    const patience = setTimeout(() => {
      this.#late.add(id);
      void this.drain();
    }, longestFileWaitMs);
    try {
      await prepare(id);
    } finally {
      clearTimeout(patience);
      this.#late.delete(id);
    }
    const ready = await jobs.find(id);
    if (!ready) throw new StateError('消息已删除');
    return ready;
  }

  async #deliver(job: OutgoingJob, preparing = Promise.resolve(job)): Promise<void> {
    const { jobs, messages, transfer, onSent, onRefused } = this.#parts;
    const id = job.client_message_id;
    const isWanted = await jobs.updateOutgoingJob(id, underWay(job));
    // It was removed while it waited, with its conversation for instance.
    if (!isWanted) return;
    const recoveries = this.#recoveries;
    const ending = new AbortController();
    this.#transfers.set(ending, performance.now() + pauseAfter(job));
    let message = this.#answers.get(id);
    try {
      message ??= await transfer(await preparing, ending.signal);
    } catch (error) {
      const progress = progressAfter(error, job);
      // What was lost with the old network needn't wait for the new one.
      const isHurried = recoveries !== this.#recoveries;
      const isThere = await jobs.updateOutgoingJob(
        id,
        isHurried ? { ...progress, retryAfterMs: 0 } : progress,
      );
      if (isThere && progress.state === 'FAILED') onRefused(job);
      return;
    } finally {
      this.#transfers.delete(ending);
    }
    this.#answers.set(id, message);
    // Should this fail, the next drain tries again. After a restart it is sent again, and the backend knows it by its id.
    await messages.saveSent(id, message);
    this.#answers.delete(id);
    onSent(message, job);
  }
}

function underWay({ message_type }: OutgoingJob) {
  const state = message_type === 'VIDEO' ? 'UPLOADING' : 'SENDING';
  return { state, deliveryState: state } as const;
}

/** Before the next try. */
const pauseAfter = ({ attempt_count }: OutgoingJob) =>
  1000 * 2 ** Math.min(attempt_count, longestRetryExponent);

function progressAfter(error: unknown, job: OutgoingJob) {
  if (isTransient(error)) {
    return {
      state: 'RETRY_WAIT',
      deliveryState: 'QUEUED',
      error: `${error}`,
      lacksNetwork: isUnanswered(error),
      retryAfterMs: pauseAfter(job),
    } as const;
  }
  return {
    state: 'FAILED',
    deliveryState: 'FAILED',
    error: `${error}`,
    failureMessage: failureText(error),
  } as const;
}

const passingStatuses = [408, 410, 425, 429];
const passingConflicts = ['CONVERSATION_UPLOAD_COMPLETING', 'CONVERSATION_UPLOAD_COMPLETION_INCONSISTENT'];

/** Whether another try can help. */
export function isTransient(error: unknown) {
  if (error instanceof VideoUploadTooLargeException) return false;
  if (!(error instanceof ApiException)) {
    return error instanceof ApiConnectionException || error instanceof OperationTimeoutException;
  }
  const { statusCode } = error;
  if (statusCode === 409) return passingConflicts.includes(error.error.code);
  return statusCode >= 500 || passingStatuses.includes(statusCode);
}

function failureText(error: unknown) {
  if (error instanceof VideoUploadTooLargeException || error instanceof UnreadyMedia) return error.message;
  // Whoever reads it has signed in again.
  if (!(error instanceof ApiException) || isSessionExpired(error)) return '消息发送失败，请稍后重试';
  return error.error.code === 'VERIFIED_PHONE_REQUIRED'
    ? '发送消息前，请在“我的—设置—账号与安全—账号绑定”绑定并验证手机号'
    : error.message;
}
