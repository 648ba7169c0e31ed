/*
 * Shows the envelope with a title and a subtitle that are looked up by the customer's eligibility.
 * The same value also picks a class of the style sheet, so a new eligibility needs an entry in
 * both tables and possibly a style. Large text adds one more class.
 */
import { clsx } from 'clsx';
import type { InviterBindingEligibility } from '#api/customer-invitation-models.ts';
import envelope from '#assets/images/inviter-envelope.svg';
import { useTextScale } from '#shared/ui/theme/text-scale.tsx';
import styles from './corvane-invitation-hero.module.css';

interface CorvaneInvitationHeroProps {
  /**
   * `notEligible` has no texts here. The caller has to deal with it first, and the type makes sure
   * of that.
   */
  eligibility: Exclude<InviterBindingEligibility, 'notEligible'>;
}

/** Says at the top of the page what it is about, or why nothing can be bound. */
export function CorvaneInvitationHero({ eligibility }: CorvaneInvitationHeroProps) {
  const isTextLarge = useTextScale() > 1.4;
  return (
    <div className={styles.frame}>
      <header className={clsx(styles.hero, styles[eligibility], isTextLarge && styles.large)}>
        <img src={envelope} alt="" className={styles.envelope} />
        <h2 className={styles.title}>{titles[eligibility]}</h2>
        <p className={styles.subtitle}>{subtitles[eligibility]}</p>
      </header>
    </div>
  );
}

const titles = {
  canBind: (
    <>
      {'谁邀请你\n'}
      <span className={styles.underlined}>来澜栖汇？</span>
    </>
  ),
  alreadyBound: '你已绑定\n邀请人',
  hasOrders: '无法绑定\n邀请人',
};

/**
 * The first subtitle is in the markup twice, with different line breaks, and each wording has its
 * own class for the style sheet.
 */
const subtitles = {
  canBind: (
    <>
      <span className={styles.inWide}>{'填写对方分享的 8 位用户邀请码\n即可绑定邀请关系。'}</span>
      <span className={styles.inNarrow}>{'填写对方分享的\n8 位用户邀请码\n即可绑定邀请关系。'}</span>
    </>
  ),
  alreadyBound: '已成功绑定邀请关系，\n感谢Ta的邀请！',
  hasOrders: '您已有下单记录，\n无法再绑定邀请人。',
};
