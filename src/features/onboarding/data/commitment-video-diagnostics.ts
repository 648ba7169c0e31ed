/*
 * Notes events in a JSON file for each account and backend, and sends them one at a time, the
 * oldest first. A report is completed with details of the device, appended to the file and
 * followed by a flush, which sends and removes events until the file is empty, a send fails or the
 * instance is closed. Reports wait in one queue and file access in another, so that new events can
 * be noted while a slow send is under way. The provider at the end also flushes when the network
 * recovers.
 */
import { ApiException } from '#api/client/errors.ts';
import { workerProfileRepositoryProvider } from '#api/endpoints.ts';
import { isJsonObject, type JsonObject } from '#api/json/index.ts';
import { apiBaseUrlProvider } from '#core/config/app-config.ts';
import { type InstalledAppVersion, readInstalledAppVersion } from '#core/config/installed-app-version.ts';
import { type DeviceHardwareInfo, readDeviceHardwareInfo } from '#core/device/device-hardware-info.ts';
import type { CommitmentVideoDiagnostic } from '#core/media/commitment-video-diagnostic-code.ts';
import { networkRecoveryEventsProvider } from '#core/network/network-recovery.ts';
import { whileSignedIn } from '#core/session/while-signed-in.ts';
import { textDigest } from '#core/text-digest.ts';
import { type Files, files } from '#platform/files/index.ts';
import { CoalescedRuns } from '#runtime/async/coalesced-runs.ts';
import { SerialQueue } from '#runtime/async/serial-queue.ts';

const mostEvents = 64;

interface CommitmentVideoReport extends CommitmentVideoDiagnostic {
  readonly httpStatus?: number | undefined;
  /** The backend's name for the request that it refused. */
  readonly requestId?: string | undefined;
}

interface Parts {
  readonly files: Files;
  readonly apiBaseUrl: string;
  readonly accountId: string;
  /** Fails unless the backend has recorded the event. */
  readonly send: (event: JsonObject) => Promise<unknown>;
  readonly readHardware: () => Promise<DeviceHardwareInfo>;
  readonly readVersion: () => Promise<InstalledAppVersion | undefined>;
}

/**
 * Tells the platform how recording and uploading goes on the many phones that there are. The events of one account are
 * in a file until the backend has them, also across a sign-out: they are sent when the same account is back.
 */
export class CommitmentVideoDiagnostics {
  readonly #parts: Parts;
  /**
   * A promise, because the digest is computed asynchronously while the constructor can't wait;
   * whoever needs the path awaits it.
   */
  readonly #path: Promise<string>;
  readonly #fileAccess = new SerialQueue();
  /**
   * Apart from `#fileAccess`, because a step in this queue waits for a `#change`, which takes its
   * own turn in the other one.
   */
  readonly #reports = new SerialQueue();
  /**
   * Two drains side by side would read the same oldest event and send it twice.
   */
  readonly #flushes = new CoalescedRuns();
  /**
   * Only `#drain` looks at this: a report after closing is still written to the file, but not sent
   * by this instance.
   */
  #isClosed = false;

  constructor(parts: Parts) {
    this.#parts = parts;
    this.#path = textDigest(`${parts.apiBaseUrl}/${parts.accountId}`).then(
      (name) => `commitment-diagnostics/${name}.json`,
    );
  }

  /** Notes it down and returns at once; it never fails. */
  report(report: CommitmentVideoReport) {
    // Built before queueing, so that `occurredAt` is the time of the call and not of the writing.
    const event = eventOf(report);
    void this.#reports
      .run(async () => {
        const device = await this.#describeDevice();
        // With 64 events in the file, a new one makes 65 and the slice drops the first, which is
        // the oldest.
        await this.#change((events) => [...events, { ...event, ...device }].slice(-mostEvents));
      })
      .catch(defer)
      .then(() => this.flush());
  }

  /** Sends what is noted down, the oldest first. Never fails: what can't be sent stays for the next time. */
  flush(): Promise<void> {
    return this.#flushes.run(async () => {
      try {
        // What was reported until now is to be in the file.
        await this.#reports.run(() => undefined);
        await this.#drain();
      } catch (error) {
        defer(error);
      }
    });
  }

  close() {
    this.#isClosed = true;
  }

  async #drain() {
    // Closing takes effect between two events: one that is being sent is still finished and
    // removed.
    while (!this.#isClosed) {
      const [oldest] = await this.#fileAccess.run(() => this.#read());
      if (!oldest) return;
      // An event refused for good is swallowed here and removed below like a sent one, or it would
      // block those behind it. Any other error ends the loop with the event still first in the
      // file.
      await this.#parts.send(oldest).catch((error) => {
        if (!isRefusedForGood(error)) throw error;
      });
      // Removes by id and not by position: during the send, reports may have been appended and the
      // cap may already have dropped this event.
      await this.#change((events) => events.filter(({ eventId }) => eventId !== oldest.eventId));
    }
  }

  /**
   * Reading, editing and writing are one step in the queue; if two edits overlapped, the later
   * write would undo the earlier one. An empty list removes the file.
   */
  #change(edit: (events: readonly JsonObject[]) => readonly JsonObject[]) {
    return this.#fileAccess.run(async () => {
      const { files } = this.#parts;
      const events = edit(await this.#read());
      if (events.length > 0) await files.write(await this.#path, JSON.stringify(events));
      else await files.remove(await this.#path);
    });
  }

  async #read(): Promise<readonly JsonObject[]> {
    const text = (await (await this.#parts.files.read(await this.#path))?.text()) ?? '[]';
    // Text that can't be parsed counts as no events, so the next `#change` replaces it and
    // reporting goes on.
    try {
      const events: unknown = JSON.parse(text);
      return Array.isArray(events) ? events.filter(isJsonObject) : [];
    } catch {
      return [];
    }
  }

  async #describeDevice() {
    const [hardware, version] = await Promise.all([this.#parts.readHardware(), this.#parts.readVersion()]);
    return withoutMissing({
      platform: hardware.osName === 'HarmonyOS' ? 'HARMONYOS' : 'ANDROID',
      buildNumber: version && within(version.buildNumber, 1, Number.MAX_SAFE_INTEGER),
      model: plain(hardware.modelName ?? hardware.model, 128),
      osName: plain(hardware.osName, 32),
      osVersion: plain(hardware.osVersion, 64),
      appVersion: plain(version?.versionName, 32),
    });
  }
}

const eventOf = ({
  attemptId,
  code,
  fileSizeBytes,
  durationSeconds,
  httpStatus,
  requestId = '',
}: CommitmentVideoReport): JsonObject =>
  withoutMissing({
    eventId: crypto.randomUUID(),
    attemptId,
    occurredAt: new Date().toISOString(),
    code,
    fileSizeBytes: within(fileSizeBytes, 0, Number.MAX_SAFE_INTEGER),
    durationSeconds: within(durationSeconds, 0, 86_400),
    httpStatus: within(httpStatus, 400, 599),
    requestId: requestIdForm.test(requestId) ? requestId : undefined,
  });

const requestIdForm = /^(?:(?:req_)?[a-f0-9]{32}|[a-f0-9]{8}(?:-[a-f0-9]{4}){3}-[a-f0-9]{12})$/i;

/**
 * Both bounds are included: with 400 to 599, 599 stays and 600 becomes undefined, which
 * `withoutMissing` then leaves out. NaN fails the comparisons and goes the same way.
 */
const within = (value: number | undefined, least: number, most: number) =>
  value !== undefined && value >= least && value <= most ? value : undefined;

/** Names of devices come from their makers, who write what they like. */
const plain = (text: string | null | undefined, maximum: number) =>
  text && text.length <= maximum && /^[\p{L}\p{N} ._+(),-]+$/u.test(text) ? text : undefined;

const withoutMissing = (values: object): JsonObject =>
  Object.fromEntries(Object.entries(values).filter(([, value]) => value !== undefined));

/** No other try would help. */
const isRefusedForGood = (error: unknown) =>
  error instanceof ApiException && [400, 422].includes(error.statusCode);

/**
 * Logs just the name of the error, or the type of a thrown value that is no Error, and not its
 * message.
 */
const defer = (error: unknown) =>
  console.info(
    `Commitment video diagnostics deferred: ${error instanceof Error ? error.name : typeof error}`,
  );

export const commitmentVideoDiagnosticsProvider = whileSignedIn(
  'commitmentVideoDiagnostics',
  (accountId, ref) => {
    const diagnostics = new CommitmentVideoDiagnostics({
      files,
      apiBaseUrl: ref.read(apiBaseUrlProvider),
      accountId,
      // The repository is read anew for each event, not once when the diagnostics are made.
      send: (event) => ref.read(workerProfileRepositoryProvider).reportCommitmentVideoDiagnostic(event),
      readHardware: readDeviceHardwareInfo,
      readVersion: readInstalledAppVersion,
    });
    ref.onDispose(ref.read(networkRecoveryEventsProvider)(() => void diagnostics.flush()));
    return diagnostics;
  },
);
