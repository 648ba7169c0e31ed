import { useState } from 'react';
import { CorvanePostEngagementPanel } from '#features/content/presentation/corvane-post-engagement-panel.tsx';
import { CorvanePostMediaGrid } from '#features/content/presentation/corvane-post-media-grid.tsx';
import {
  CorvanePostQuickAction,
  CorvanePostQuickActions,
} from '#features/content/presentation/corvane-post-quick-actions.tsx';
import { CorvanePostText } from '#features/content/presentation/corvane-post-text.tsx';
import { CorvanePressable } from '#shared/ui/buttons/corvane-pressable.tsx';
import { CorvaneRowImage } from '#shared/ui/images/corvane-row-image.tsx';
import { CorvaneSortable, CorvaneSortableItem } from '#shared/ui/sorting/corvane-sortable.tsx';
import { moved } from '#shared/ui/sorting/moved.ts';
import { type KitSection, Sample, useOutcome } from './kit-page.tsx';

const pictures = ['cat', 'noodles', 'sunrise', 'dog'];
const addressOf = (name: string) => `/demo/media/posts/${name}.webp`;
const faces = ['woman-01', 'man-02', 'woman-06'].map((name) => `/demo/media/faces/${name}.webp`);
const comments = [
  { id: '1', displayName: 'Momo', content: '这碗面在哪里！', status: 'PUBLISHED' },
  { id: '2', displayName: '林晓棠', content: '路上小心', status: 'PENDING' },
];

function Post() {
  const [outcome, say] = useOutcome();
  return (
    <div style={{ display: 'grid', gap: 10 }}>
      <CorvanePostText text={'滨江的灯还亮着一半。\n'.repeat(8).trim()} />
      <CorvanePostMediaGrid
        media={pictures}
        mediaKey={(name) => name}
        picture={(name) => <CorvaneRowImage url={addressOf(name)} />}
        onOpened={(index) => say(`picture ${index}`)}
      />
      <CorvanePostQuickActions
        label="5分钟前"
        actions={
          <>
            <CorvanePostQuickAction
              icon="heart"
              label="赞"
              semanticLabel="点赞 12"
              onPressed={() => say('赞')}
            />
            <CorvanePostQuickAction
              icon="comment"
              label="评论"
              semanticLabel="评论 2"
              isBusy
              onPressed={undefined}
            />
          </>
        }
      />
      <CorvanePostEngagementPanel
        likeCount={12}
        likeAvatarUrls={faces}
        commentCount={7}
        comments={comments}
        isLoadingComments={false}
        onRetryComments={() => say('retry')}
        onViewAllComments={() => say('all')}
        wrapComment={(_, line) => line}
      />
      {outcome}
    </div>
  );
}

function Sorting() {
  const [order, setOrder] = useState<readonly string[]>(pictures);
  return (
    <div style={{ display: 'grid', gridTemplateColumns: 'repeat(4, 1fr)', gap: 8 }}>
      <CorvaneSortable ids={order} onMoved={(from, to) => setOrder(moved(order, from, to))} layout="grid">
        {order.map((name) => (
          <CorvaneSortableItem key={name} id={name}>
            {(attributes) => (
              <CorvanePressable {...attributes} semanticLabel={name} onPressed={() => undefined}>
                <CorvaneRowImage url={addressOf(name)} />
              </CorvanePressable>
            )}
          </CorvaneSortableItem>
        ))}
      </CorvaneSortable>
    </div>
  );
}

export const postsSection: KitSection = {
  id: 'posts',
  title: '动态',
  Pieces: () => (
    <>
      <Sample name="CorvanePostText, …MediaGrid, …QuickActions, …EngagementPanel">
        <Post />
      </Sample>
      <Sample name="CorvaneSortable">
        <Sorting />
      </Sample>
    </>
  ),
};
