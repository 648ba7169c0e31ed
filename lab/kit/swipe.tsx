import { useState } from 'react';
import { CorvaneCell } from '#shared/ui/cells/corvane-cell.tsx';
import { CorvaneSwipeActionCell } from '#shared/ui/swipe/corvane-swipe-action-cell.tsx';
import { CorvaneSwipeActionGroup } from '#shared/ui/swipe/corvane-swipe-action-group.tsx';
import { type KitSection, Sample, useOutcome } from './kit-page.tsx';

function Swipe() {
  const [outcome, show] = useOutcome();
  const [names, setNames] = useState(['林小兰', '周明', '陈晓雨']);
  return (
    <>
      <Sample name="outcome">{outcome}</Sample>
      <Sample name="CorvaneSwipeActionCell in a group: swipe to the left" bare>
        <CorvaneSwipeActionGroup>
          {names.map((name) => (
            <CorvaneSwipeActionCell
              key={name}
              cellId={name}
              actionIcon="delete"
              actionLabel="删除"
              margin="0 0 8px"
              onAction={() => setNames(names.filter((other) => other !== name))}
            >
              <CorvaneCell title={name} subtitle="明天下午三点见" onTap={() => show(`打开了${name}`)} />
            </CorvaneSwipeActionCell>
          ))}
        </CorvaneSwipeActionGroup>
      </Sample>
      <Sample name="square, without an icon; without an action" bare>
        <CorvaneSwipeActionCell actionLabel="取消关注" borderRadius={0} onAction={() => show('取消了')}>
          <CorvaneCell title="已关注的技师" />
        </CorvaneSwipeActionCell>
        <CorvaneSwipeActionCell actionLabel="删除" borderRadius={0}>
          <CorvaneCell title="不能滑动" />
        </CorvaneSwipeActionCell>
      </Sample>
    </>
  );
}

export const swipeSection: KitSection = { id: 'swipe', title: '滑动操作', Pieces: Swipe };
