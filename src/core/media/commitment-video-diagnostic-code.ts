/** What can happen to the video in which a technician makes a promise, as the platform's statistics call it. */
export type CommitmentVideoDiagnosticCode =
  | 'CAMERA_PERMISSION_DENIED'
  | 'MICROPHONE_PERMISSION_DENIED'
  | 'CAMERA_INIT_FAILED'
  | 'RECORDING_START_FAILED'
  | 'RECORDING_SAVE_FAILED'
  | 'RECORDING_INTERRUPTED'
  | 'RECORDING_TOO_SHORT'
  | 'FILE_EMPTY'
  | 'FILE_UNREADABLE'
  | 'FILE_TOO_LARGE'
  | 'PREVIEW_INIT_FAILED'
  | 'PREVIEW_TIMEOUT'
  | 'PREVIEW_LOOP_FAILED'
  | 'PREVIEW_PLAY_FAILED'
  | 'UPLOAD_NETWORK_FAILED'
  | 'UPLOAD_SERVER_FAILED'
  | 'UPLOAD_FAILED'
  | 'SUBMITTED';

export interface CommitmentVideoDiagnostic {
  readonly code: CommitmentVideoDiagnosticCode;
  /** The same for all that happens to one recording. */
  readonly attemptId: string;
  readonly durationSeconds?: number | undefined;
  readonly fileSizeBytes?: number | undefined;
}
