/*
 * Keeps an account's pages of posts as JSON rows in a local table. Reads go straight to the
 * database, while changes pass through one private method that opens a transaction and skips the
 * work once the store is closed. A post isn't stored on its own, so changing one means parsing its
 * page, replacing it there and writing the whole page back.
 */
import { fromStored } from '#api/json/index.ts';
import { type PostModel, PostPageModel } from '#api/social-content-models.ts';
import type { Database } from '#platform/database/index.ts';
import type { DiscoveryFeedTables } from './discovery-feed-database.ts';

/**
 * Work done in a write can query and change rows, but has no `transaction` to start another one
 * inside.
 */
type Transaction = Pick<
  Database<DiscoveryFeedTables>,
  'selectFrom' | 'insertInto' | 'updateTable' | 'deleteFrom'
>;

/** The pages of the feed as an account saw them last: shown until newer ones have come, or while none can. */
export class DiscoveryFeedLocalStore {
  /** Its code is large, and loads with the first call. */
  readonly #openDatabase: () => Promise<Database<DiscoveryFeedTables>>;
  readonly #accountId: string;
  /**
   * Never goes back to false. Writes look at it, reads don't.
   */
  #isClosed = false;

  constructor(openDatabase: () => Promise<Database<DiscoveryFeedTables>>, accountId: string) {
    this.#openDatabase = openDatabase;
    this.#accountId = accountId;
  }

  async readPage(page: number, pageSize: number): Promise<PostPageModel | undefined> {
    const database = await this.#openDatabase();
    const row = await this.#rows(database, pageSize).where('page', '=', page).executeTakeFirst();
    return row && pageIn(row.payload_json);
  }

  /** Another first page says that everything has moved: the pages behind it go. */
  cachePage(page: number, pageSize: number, content: PostPageModel): Promise<void> {
    // Turned into text before the wait for the database.
    const payload_json = payloadOf(content);
    return this.#write(async (transaction) => {
      if (page === 1) {
        // Read in the same transaction as the delete and the insert, so the comparison and the
        // replacement succeed or fail together.
        const before = await this.#rows(transaction, pageSize).where('page', '=', 1).executeTakeFirst();
        // Only the ids and their order count: "a b" against "new a" deletes, while a new like
        // count alone doesn't. Without a stored first page the left side is undefined, which
        // differs even from the '' of an empty page.
        if (orderIn(before && pageIn(before.payload_json)) !== orderIn(content)) {
          await transaction
            .deleteFrom('cached_discovery_feed_pages')
            .where('account_id', '=', this.#accountId)
            .where('page_size', '=', pageSize)
            .execute();
        }
      }
      // Shared by insert and conflict update, so a page that is already there gets new text and
      // time.
      const written = { payload_json, cached_at: Math.floor(Date.now() / 1000) };
      await transaction
        .insertInto('cached_discovery_feed_pages')
        .values({ account_id: this.#accountId, page, page_size: pageSize, ...written })
        .onConflict((stored) => stored.columns(['account_id', 'page', 'page_size']).doUpdateSet(written))
        .execute();
    });
  }

  /** Changes a post on every page that has it. */
  changePost(postId: string, change: (post: PostModel) => PostModel): Promise<void> {
    return this.#write(async (transaction) => {
      // No page size is given, so a post is changed in pages of any size.
      for (const { page, page_size, payload_json } of await this.#rows(transaction).execute()) {
        const content = pageIn(payload_json);
        if (!content?.items.some(({ id }) => id === postId)) continue;
        const items = content.items.map((post) => (post.id === postId ? change(post) : post));
        // `cached_at` stays, since the page hasn't been fetched again.
        await transaction
          .updateTable('cached_discovery_feed_pages')
          .set({ payload_json: payloadOf({ ...content, items }) })
          .where('account_id', '=', this.#accountId)
          .where('page', '=', page)
          .where('page_size', '=', page_size)
          .execute();
      }
    });
  }

  /**
   * Takes pages of all sizes, but no other account's. It does nothing after `close`, so it has to
   * come first.
   */
  clear(): Promise<void> {
    return this.#write(async (transaction) => {
      await transaction
        .deleteFrom('cached_discovery_feed_pages')
        .where('account_id', '=', this.#accountId)
        .execute();
    });
  }

  /** The account has signed out: what is still on its way here is dropped. */
  close(): void {
    this.#isClosed = true;
  }

  #rows(database: Pick<Transaction, 'selectFrom'>, pageSize?: number) {
    const rows = database
      .selectFrom('cached_discovery_feed_pages')
      .selectAll()
      .where('account_id', '=', this.#accountId);
    return pageSize === undefined ? rows : rows.where('page_size', '=', pageSize);
  }

  async #write(work: (transaction: Transaction) => Promise<void>): Promise<void> {
    const database = await this.#openDatabase();
    await database.transaction().execute(async (transaction) => {
      // Checked after both waits, so a write that began before `close` but gets its turn later is
      // dropped without an error.
      if (!this.#isClosed) await work(transaction);
    });
  }
}

const payloadOf = ({ items, total }: PostPageModel) => JSON.stringify({ items, meta: { total } });

const pageIn = (payload: string) => fromStored(PostPageModel, payload);

const orderIn = (page: PostPageModel | undefined) => page?.items.map(({ id }) => id).join(' ');
