/*
 * Draws the pieces of the recruitment checklist: a banner, the entry requirement, two kinds of
 * notice from the reviewer and a card for a single step. They depend on their props alone and hold
 * no state. A step card gets its condition through two separate inputs, whether it is complete and
 * whether it can be tapped, and derives its colours, its icon and its arrow from them.
 */
import technicianPicture from '#assets/workbench/hero_technician.svg';
import { CorvanePressable } from '#shared/ui/buttons/corvane-pressable.tsx';
import { CorvaneIcon } from '#shared/ui/icons/corvane-icon.tsx';
import type { IconName } from '#shared/ui/icons/icon-shapes.ts';
import { CorvaneDisclosureArrow } from '#shared/ui/surfaces/corvane-disclosure-arrow.tsx';
import { CorvaneSurfaceCard } from '#shared/ui/surfaces/corvane-surface-card.tsx';
import { CorvaneText } from '#shared/ui/text/corvane-text.tsx';
import { thinned } from '#shared/ui/theme/color.ts';
import { CappedTextScale } from '#shared/ui/theme/text-scale.tsx';
import styles from './corvane-recruitment.module.css';

/**
 * The img role and its label present the banner to a screen reader as one picture, which is why
 * the image inside has an empty alt.
 */
export const CorvaneRecruitmentBanner = () => (
  <div className={styles.banner} role="img" aria-label="商家入驻。加入平台，提升客源，增加收益。">
    <img src={technicianPicture} alt="" />
    <CappedTextScale>
      <span className={styles.bannerTitle}>加入平台</span>
      <span className={styles.bannerText}>提升客源，增加收益</span>
    </CappedTextScale>
  </div>
);

export const CorvaneRecruitmentRequirement = () => (
  <CorvaneSurfaceCard className={styles.requirement}>
    <CorvaneText as="p">仅限持营业执照的个体工商户申请。</CorvaneText>
  </CorvaneSurfaceCard>
);

export const CorvaneRecruitmentReviewNotice = ({ reason }: { reason: string }) => (
  <div className={styles.notice}>
    <CorvaneIcon icon="error" size={20} />
    <CorvaneText as="p">{`审核说明：${reason}`}</CorvaneText>
  </div>
);

interface CorrectionCardProps {
  title: string;
  message: string;
}

/** What a reviewer wants to have changed. */
export const CorrectionCard = ({ title, message }: CorrectionCardProps) => (
  <div className={styles.correction} role="alert">
    <span className={styles.correctionIcon}>
      <CorvaneIcon icon="edit" size={22} />
    </span>
    <div>
      <CorvaneText as="h2" variant="itemTitle">
        {title}
      </CorvaneText>
      <CorvaneText as="p" color="error">
        {message}
      </CorvaneText>
    </div>
  </div>
);

interface CorvaneRecruitmentProgressCardProps {
  icon: IconName;
  title: string;
  status: string;
  /**
   * Sets the success colour and icon, while the status text is shown as given, so the caller must
   * keep the two in agreement.
   */
  isComplete: boolean;
  /** Without it the step is locked. */
  onTap?: (() => void) | undefined;
}

/** One step of the application, and how far it is. */
export function CorvaneRecruitmentProgressCard({
  icon,
  title,
  status,
  isComplete,
  onTap,
}: CorvaneRecruitmentProgressCardProps) {
  // Despite its name this is the colour of any step that isn't complete: error while it can be
  // opened, onSurfaceVariant while it is locked.
  const locked = onTap ? 'error' : 'onSurfaceVariant';
  // Completion wins over the lock: a complete step is success with or without onTap. The same tone
  // colours the text and, thinned with 0.08, the background behind it.
  const tone = isComplete ? 'success' : locked;
  return (
    <CorvanePressable className={styles.step} onPressed={onTap} semanticLabel={`${title}，${status}`}>
      <span className={styles.stepIcon}>
        <CorvaneIcon icon={icon} size={28} />
      </span>
      <span className={styles.stepTexts}>
        <CorvaneText className={styles.stepTitle}>{title}</CorvaneText>
        <CorvaneText className={styles.status} color={tone} style={{ background: thinned(tone, 0.08) }}>
          {isComplete && <CorvaneIcon icon="success" size={16} />}
          {status}
        </CorvaneText>
      </span>
      {onTap && <CorvaneDisclosureArrow size={24} />}
    </CorvanePressable>
  );
}
