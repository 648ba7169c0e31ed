import { provider } from '#runtime/providers/index.ts';

/** A recorded video that is still to be accepted. */
export interface CommitmentRecording {
  readonly path: string;
  readonly durationSeconds: number;
  /** Names it in the diagnostics. */
  readonly attemptId?: string | undefined;
  readonly fileSizeBytes?: number | undefined;
}

/** The signed-in account's last video, kept on the device until the backend has accepted it. */
export interface CommitmentVideoDrafts {
  /** Where a video is recorded in which this statement is read aloud. */
  recordingFolder(statement: string): Promise<string>;
  /** A finished one from there: the app was killed before the person had decided about it. */
  findUndecided(statement: string): Promise<{ readonly path: string; readonly file: File } | undefined>;
  /** Takes the file over; older drafts go. */
  save(video: CommitmentRecording, statement: string): Promise<CommitmentRecording>;
  /** The newest draft, and whether this very statement is read aloud in it. */
  read(
    statement: string,
  ): Promise<{ readonly recording: CommitmentRecording; readonly isCurrent: boolean } | undefined>;
  /** This one and all that are older. */
  remove(path: string): Promise<void>;
}

/** There is none while nobody is signed in. */
export const commitmentVideoDraftStoreProvider = provider<CommitmentVideoDrafts | undefined>(
  'commitmentVideoDraftStore',
  () => undefined,
  { keep: 'untilSignOut' },
);
