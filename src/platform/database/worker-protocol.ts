import type { SqlParameters, SqlResult, SqlRows } from './sql-connection.ts';

export type OpenRequest = {
  readonly type: 'open';
  readonly name: string;
  readonly key: string | undefined;
  readonly synchronous: 'FULL' | 'NORMAL';
};

export type Request =
  | OpenRequest
  | { readonly type: 'execute'; readonly sql: string; readonly parameters: SqlParameters }
  | {
      readonly type: 'watch';
      readonly watch: number;
      readonly sql: string;
      readonly parameters: SqlParameters;
    }
  | { readonly type: 'unwatch'; readonly watch: number }
  | { readonly type: 'close' };

export type ToWorker = Request & { readonly id: number };

export type SqlFailure = { readonly message: string; readonly code: number };

export type FromWorker =
  | { readonly type: 'done'; readonly id: number; readonly result: SqlResult | undefined }
  | { readonly type: 'failed'; readonly id: number; readonly error: SqlFailure }
  | { readonly type: 'rows'; readonly watch: number; readonly rows: SqlRows }
  | { readonly type: 'watchFailed'; readonly watch: number; readonly error: SqlFailure };
