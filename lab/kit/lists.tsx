import { useRef, useState } from 'react';
import { CorvaneFeedSkeleton } from '#features/content/presentation/corvane-feed-skeleton.tsx';
import type { ListPage } from '#shared/application/paginated-list.ts';
import { CorvaneButton } from '#shared/ui/buttons/corvane-button.tsx';
import { CorvaneListLoadMoreFooter } from '#shared/ui/lists/corvane-list-load-more-footer.tsx';
import {
  CorvanePaginatedList,
  type CorvanePaginatedListHandle,
} from '#shared/ui/lists/corvane-paginated-list.tsx';
import { CorvaneRefresh } from '#shared/ui/lists/corvane-refresh.tsx';
import { CorvaneEmpty } from '#shared/ui/states/corvane-empty.tsx';
import { CorvanePageStateScrollView } from '#shared/ui/states/corvane-page-state-scroll-view.tsx';
import { CorvaneDivider } from '#shared/ui/surfaces/corvane-divider.tsx';
import { CorvaneText } from '#shared/ui/text/corvane-text.tsx';
import { type KitSection, Sample } from './kit-page.tsx';

/**
 * A server with 45 posts. Its second page fails the first time. While somebody reads, a new post comes in, so that
 * the last post of each page is the first one of the next.
 */
function createServer() {
  let posts = Array.from({ length: 45 }, (_, index) => `动态 ${index + 1}`);
  let hasFailed = false;
  return async (page: number, pageSize: number): Promise<ListPage<string>> => {
    await new Promise((resolve) => setTimeout(resolve, 300));
    if (page === 2 && !hasFailed) {
      hasFailed = true;
      throw new Error('the second page fails once');
    }
    const items = posts.slice((page - 1) * pageSize, page * pageSize);
    const total = posts.length;
    if (page === 1) posts = ['刚刚发布的动态', ...posts.filter((post) => post.startsWith('动态'))];
    return { items, total };
  };
}

const postRow = (post: string) => (
  <CorvaneText as="div" style={{ padding: '20px 0' }}>
    {post}
  </CorvaneText>
);
const itself = (post: string) => post;

function Posts() {
  const list = useRef<CorvanePaginatedListHandle>(null);
  const [fetchPage] = useState(createServer);
  return (
    <Sample name="CorvanePaginatedList: 45 posts, the second page fails once" bare>
      <div style={{ height: 560, background: '#fff' }} data-testid="posts">
        <CorvanePaginatedList
          ref={list}
          fetchPage={fetchPage}
          itemKey={itself}
          itemBuilder={postRow}
          separator={<CorvaneDivider />}
          padding="0 16px"
          loading={<CorvaneFeedSkeleton />}
          empty={<CorvaneEmpty title="暂无动态" />}
          errorTitle="动态加载失败"
          testId="postsView"
        />
      </div>
      <CorvaneButton type="text" label="回到顶部" onPressed={() => void list.current?.scrollToTop()} />
      <CorvaneButton type="text" label="重新加载" onPressed={() => void list.current?.reload()} />
    </Sample>
  );
}

const noPosts = async () => ({ items: [], total: 0 });
const fail = async () => {
  throw new Error('this list never loads');
};

function Lists() {
  const states = { empty: noPosts, failed: fail };
  const look = {
    itemKey: itself,
    itemBuilder: postRow,
    empty: <CorvaneEmpty fullPage title="暂无动态" type="activity" />,
    errorTitle: '动态加载失败',
  };
  return (
    <>
      <Posts />
      {Object.entries(states).map(([name, fetchPage]) => (
        <Sample key={name} name={`${name}, with and without a header`} bare>
          <div style={{ height: 400, background: '#fff' }}>
            <CorvanePaginatedList {...look} fetchPage={fetchPage} />
          </div>
          <br />
          <div style={{ height: 480, background: '#fff' }}>
            <CorvanePaginatedList
              {...look}
              fetchPage={fetchPage}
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
