import type { SentRows } from './row-transfer.ts';
import type { FollowedQueries, SqlParameters, SqlResult, SqlRows, SqlStatement } from './sql-connection.ts';

export type OpenRequest = {
  readonly type: 'open';
  readonly name: string;
  readonly key: string | undefined;
  readonly synchronous: 'FULL' | 'NORMAL';
};

/** Each request with its answer. */
export type Answers = {
  readonly open: { readonly hasLostFile: boolean };
  readonly execute: SqlResult;
  readonly batch: readonly SqlRows[];
  readonly follow: undefined;
  readonly unfollow: undefined;
  readonly close: undefined;
};

export type Request =
  | OpenRequest
  | { readonly type: 'execute'; readonly sql: string; readonly parameters: SqlParameters }
  | { readonly type: 'batch'; readonly statements: readonly SqlStatement[] }
  | { readonly type: 'follow'; readonly follow: number; readonly queries: FollowedQueries }
  | { readonly type: 'unfollow'; readonly follow: number }
  | { readonly type: 'close' };

export type ToWorker = Request & { readonly id: number };

export type SqlFailure = { readonly message: string; readonly code: number };

export type FromWorker =
  | { readonly type: 'done'; readonly id: number; readonly answer: Answers[keyof Answers] }
  | { readonly type: 'failed'; readonly id: number; readonly error: SqlFailure }
  | { readonly type: 'results'; readonly follow: number; readonly results: readonly SentRows[] }
  | { readonly type: 'followFailed'; readonly follow: number; readonly error: SqlFailure };
