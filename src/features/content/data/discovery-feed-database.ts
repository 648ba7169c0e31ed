import { sql } from 'kysely';
import { type DatabaseDefinition, openDatabase } from '#platform/database/index.ts';

export interface DiscoveryFeedTables {
  readonly cached_discovery_feed_pages: {
    readonly account_id: string;
    readonly page: number;
    readonly page_size: number;
    /** The page as the backend writes one. */
    readonly payload_json: string;
    /** In seconds. */
    readonly cached_at: number;
  };
}

export const discoveryFeedDefinition: DatabaseDefinition<DiscoveryFeedTables> = {
  name: 'corvane_discovery',
  create: (transaction) =>
    sql`create table cached_discovery_feed_pages (
      account_id text not null,
      page integer not null,
      page_size integer not null,
      payload_json text not null,
      cached_at integer not null,
      primary key (account_id, page, page_size)
    )`.execute(transaction),
};

/** One for all accounts that use this device. Nothing is opened before the first query. */
export const discoveryFeedDatabase = openDatabase(discoveryFeedDefinition);
