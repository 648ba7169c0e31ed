import { useRef, useState } from 'react';
import { CorvaneFeedSkeleton } from '#features/content/presentation/corvane-feed-skeleton.tsx';
import { useProviders } from '#runtime/providers/index.ts';
import { paginatedList } from '#shared/application/paginated-list-notifier.ts';
import { CorvaneButton } from '#shared/ui/buttons/corvane-button.tsx';
import { CorvaneListLoadMoreFooter } from '#shared/ui/lists/corvane-list-load-more-footer.tsx';
import type { CorvaneListViewHandle } from '#shared/ui/lists/corvane-list-view.tsx';
import { CorvaneRefresh } from '#shared/ui/lists/corvane-refresh.tsx';
import { LoadedList } from '#shared/ui/lists/loaded-list.tsx';
import { CorvaneEmpty } from '#shared/ui/states/corvane-empty.tsx';
import { CorvanePageStateScrollView } from '#shared/ui/states/corvane-page-state-scroll-view.tsx';
import { CorvaneDivider } from '#shared/ui/surfaces/corvane-divider.tsx';
import { CorvaneText } from '#shared/ui/text/corvane-text.tsx';
import { type KitSection, Sample } from './kit-page.tsx';

interface Post {
  readonly id: string;
}

/**
 * A server with 45 posts. Its second page fails the first time. While somebody reads, a new post comes in, so that
 * the last post of each page is the first one of the next.
 */
function listOfPosts() {
  const pageSize = 20;
  let posts: Post[] = Array.from({ length: 45 }, (_, index) => ({ id: `动态 ${index + 1}` }));
  let hasFailed = false;
  return paginatedList('posts', async (_, page) => {
    await new Promise((resolve) => setTimeout(resolve, 300));
    if (page === 2 && !hasFailed) {
      hasFailed = true;
      throw new Error('the second page fails once');
    }
    const items = posts.slice((page - 1) * pageSize, page * pageSize);
    const total = posts.length;
    if (page === 1) posts = [{ id: '刚刚发布的动态' }, ...posts.filter(({ id }) => id.startsWith('动态'))];
    return { items, total };
  });
}

const postRow = ({ id }: Post) => (
  <CorvaneText as="div" style={{ padding: '20px 0' }}>
    {id}
  </CorvaneText>
);

function Posts() {
  const list = useRef<CorvaneListViewHandle>(null);
  const providers = useProviders();
  const [posts] = useState(listOfPosts);
  return (
    <Sample name="LoadedList: 45 posts, the second page fails once" bare>
      <div style={{ height: 560, background: '#fff' }} data-testid="posts">
        <LoadedList
          ref={list}
          from={posts}
          failure="动态加载失败"
          itemBuilder={postRow}
          separator={<CorvaneDivider />}
          rowHeight={60}
          padding="0 16px"
          loading={<CorvaneFeedSkeleton />}
          empty={<CorvaneEmpty title="暂无动态" />}
          testId="postsView"
        />
      </div>
      <CorvaneButton type="text" label="回到顶部" onPressed={() => void list.current?.scrollToTop()} />
      <CorvaneButton type="text" label="重新加载" onPressed={() => void providers.refresh(posts)} />
    </Sample>
  );
}

const otherStates = {
  empty: paginatedList<Post>('noPosts', async () => ({ items: [], total: 0 })),
  failed: paginatedList<Post>('failedPosts', async () => {
    throw new Error('this list never loads');
  }),
};

function Lists() {
  const look = {
    itemBuilder: postRow,
    empty: <CorvaneEmpty fullPage title="暂无动态" type="activity" />,
    failure: '动态加载失败',
  };
  return (
    <>
      <Posts />
      {Object.entries(otherStates).map(([name, posts]) => (
        <Sample key={name} name={`${name}, with and without a header`} bare>
          <div style={{ height: 400, background: '#fff' }}>
            <LoadedList {...look} from={posts} />
          </div>
          <br />
          <div style={{ height: 480, background: '#fff' }}>
            <LoadedList
              {...look}
              from={posts}
              header={<CorvaneText style={{ padding: 16 }}>选择要退款的订单</CorvaneText>}
            />
          </div>
        </Sample>
      ))}
      <Sample name="CorvaneRefresh: beneath a bar of 52, over the content" bare>
        {[{ topInset: 52 }, { clamping: true }].map((where) => (
          <div key={JSON.stringify(where)} style={{ height: 200, marginBottom: 8, background: '#fff' }}>
            <CorvaneRefresh {...where} onRefresh={() => new Promise((resolve) => setTimeout(resolve, 900))}>
              <div style={{ padding: '60px 16px' }}>向下拉</div>
            </CorvaneRefresh>
          </div>
        ))}
      </Sample>
      <Sample name="CorvanePageStateScrollView: an empty page that can be pulled" bare>
        <div style={{ height: 320, background: '#fff' }} data-testid="pullableState">
          <CorvaneRefresh onRefresh={() => new Promise((resolve) => setTimeout(resolve, 900))}>
            <CorvanePageStateScrollView>
              <CorvaneEmpty title="暂无动态" />
            </CorvanePageStateScrollView>
          </CorvaneRefresh>
        </div>
      </Sample>
      <Sample name="CorvaneListLoadMoreFooter" bare>
        <CorvaneListLoadMoreFooter isLoading error={undefined} onRetry={() => {}} />
        <CorvaneListLoadMoreFooter isLoading={false} error="offline" onRetry={() => {}} />
      </Sample>
    </>
  );
}

export const listsSection: KitSection = { id: 'lists', title: '列表', Pieces: Lists };
