import { useState } from 'react';
import { CorvaneButton } from '#shared/ui/buttons/corvane-button.tsx';
import { CorvaneCouponCard } from '#shared/ui/coupon/corvane-coupon-card.tsx';
import { CorvaneCouponCheck } from '#shared/ui/coupon/corvane-coupon-check.tsx';
import { CorvaneCouponTicket } from '#shared/ui/coupon/corvane-coupon-ticket.tsx';
import { CorvanePriceText } from '#shared/ui/text/corvane-price-text.tsx';
import { CorvaneText } from '#shared/ui/text/corvane-text.tsx';
import styles from './kit-page.module.css';
import { type KitSection, Sample, useOutcome } from './kit-page.tsx';

function Ticket({ active, amountCents }: { active: boolean; amountCents: number }) {
  return (
    <div style={{ flex: 'none', width: 88, height: 74 }}>
      <CorvaneCouponTicket active={active}>
        <CorvanePriceText
          amountCents={amountCents}
          trimTrailingZeros
          color={active ? 'onSurface' : 'textSecondary'}
        />
      </CorvaneCouponTicket>
    </div>
  );
}

function CouponPieces() {
  const [chosen, setChosen] = useState(20);
  const [outcome, tell] = useOutcome();
  return (
    <>
      <Sample name="CorvaneCouponCard in the wallet: the card and its button can be pressed" bare>
        <CorvaneCouponCard active onTap={() => tell('card')}>
          <div className={styles.states}>
            <Ticket active amountCents={2000} />
            <CorvaneText variant="body">满¥99可用</CorvaneText>
            <CorvaneButton size="small" label="去使用" onPressed={() => tell('button')} />
          </div>
        </CorvaneCouponCard>
        {outcome}
      </Sample>
      <Sample name="expired" bare>
        <CorvaneCouponCard>
          <div className={styles.states}>
            <Ticket active={false} amountCents={500} />
            <CorvaneText variant="secondary">已过期</CorvaneText>
          </div>
        </CorvaneCouponCard>
      </Sample>
      <Sample name="one of several, with CorvaneCouponCheck" bare>
        <div style={{ display: 'grid', gap: 12 }}>
          {[20, 50].map((yuan) => (
            <CorvaneCouponCard key={yuan} active selected={yuan === chosen} onTap={() => setChosen(yuan)}>
              <div className={styles.states}>
                <Ticket active amountCents={yuan * 100} />
                <CorvaneText variant="body">本次可省¥{yuan}</CorvaneText>
                <CorvaneCouponCheck selected={yuan === chosen} />
              </div>
            </CorvaneCouponCard>
          ))}
        </div>
      </Sample>
    </>
  );
}

export const couponSection: KitSection = { id: 'coupon', title: '优惠券', Pieces: CouponPieces };
