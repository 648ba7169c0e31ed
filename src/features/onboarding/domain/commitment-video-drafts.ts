import { provider } from '#runtime/providers/index.ts';

/** A recorded video that is still to be accepted. */
export interface CommitmentRecording {
  readonly path: string;
  readonly durationSeconds: number;
  /** Names it in the diagnostics. */
  readonly attemptId?: string | undefined;
  readonly fileSizeBytes?: number | undefined;
}

/**
 * The signed-in account's last video, kept on the device until the backend has accepted it. A `request` is all that the
 * platform asked for when it was recorded.
 */
export interface CommitmentVideoDrafts {
  /** Where a video is recorded that answers this request. */
  recordingFolder(request: string): Promise<string>;
  /** A finished one from there: the app was killed before the person had decided about it. */
  findUndecided(request: string): Promise<{ readonly path: string; readonly file: File } | undefined>;
  /** Takes the file over; older drafts go. */
  save(video: CommitmentRecording, request: string): Promise<CommitmentRecording>;
  /** The newest draft, and whether it answers this very request. */
  read(
    request: string,
  ): Promise<{ readonly recording: CommitmentRecording; readonly isCurrent: boolean } | undefined>;
  /** Whatever it answers. */
  hasAny(): Promise<boolean>;
  /** This one and all that are older. */
  remove(path: string): Promise<void>;
}

/** There is none while nobody is signed in. */
export const commitmentVideoDraftStoreProvider = provider<CommitmentVideoDrafts | undefined>(
  'commitmentVideoDraftStore',
  () => undefined,
  { keep: 'untilSignOut' },
);
