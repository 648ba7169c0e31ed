import { useState } from 'react';
import { CorvaneCountdownTimer } from '#shared/ui/timers/corvane-countdown-timer.tsx';
import { CorvaneElapsedTimer } from '#shared/ui/timers/corvane-elapsed-timer.tsx';
import { type KitSection, Sample } from './kit-page.tsx';

function Timers() {
  const [opened] = useState(Date.now);
  const after = (seconds: number) => new Date(opened + seconds * 1000);
  return (
    <>
      <Sample name="CorvaneCountdownTimer: running, soon over, with an own text for the end, without a deadline">
        <CorvaneCountdownTimer deadline={after(899)} prefix="支付剩余" />
        <CorvaneCountdownTimer deadline={after(5)} prefix="接单剩余" />
        <CorvaneCountdownTimer deadline={after(4)} prefix="服务倒计时" expiredText="已达约定时长" />
        <CorvaneCountdownTimer
          deadline={after(3)}
          prefix="支付剩余"
          expiredText="正在关闭"
          keepPrefixWhenExpired
        />
        <CorvaneCountdownTimer deadline={undefined} />
      </Sample>
      <Sample name="CorvaneElapsedTimer">
        <CorvaneElapsedTimer startedAt={after(-3590)} semanticLabel="已出发" />
        <CorvaneElapsedTimer startedAt={undefined} semanticLabel="已出发" />
      </Sample>
    </>
  );
}

export const timersSection: KitSection = { id: 'timers', title: '计时', Pieces: Timers };
