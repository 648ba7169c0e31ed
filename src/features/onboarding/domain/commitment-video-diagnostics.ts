import type { CommitmentVideoDiagnostic } from '#core/media/commitment-video-diagnostic-code.ts';
import { provider } from '#runtime/providers/index.ts';

export interface CommitmentVideoReport extends CommitmentVideoDiagnostic {
  readonly httpStatus?: number | undefined;
  /** The backend's name for the request that it refused. */
  readonly requestId?: string | undefined;
}

/** Tells the platform how recording and uploading goes on the many phones that there are. */
export interface CommitmentVideoDiagnostics {
  /** Notes it down and returns at once; it never fails. */
  report(report: CommitmentVideoReport): void;
  /** Sends what is noted down, the oldest first. Never fails: what can't be sent stays for the next time. */
  flush(): Promise<void>;
}

/** The signed-in account's. */
export const commitmentVideoDiagnosticsProvider = provider<CommitmentVideoDiagnostics | undefined>(
  'commitmentVideoDiagnostics',
  () => undefined,
  { keep: 'untilSignOut' },
);
