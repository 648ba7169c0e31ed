/*
 * Draws what an applicant sees while a submitted application is under review: a picture header, a
 * numbered list of three steps and a card of facts. The steps are a fixed table, so nothing here
 * works out how far the review has come; the submission time is the only data shown that comes
 * from outside. All of it sits inside the refresh wrapper, which gets the caller's onRefresh, and
 * a new result shows only when the caller renders something else.
 */
import { clsx } from 'clsx';
import reviewPicture from '#assets/images/worker-application-review.svg';
import { clockText, dateText } from '#shared/format/dates.ts';
import { CorvaneSettingsIcon } from '#shared/ui/cells/corvane-settings-icon.tsx';
import { CorvaneIcon } from '#shared/ui/icons/corvane-icon.tsx';
import type { IconName } from '#shared/ui/icons/icon-shapes.ts';
import { CorvaneRefresh } from '#shared/ui/lists/corvane-refresh.tsx';
import { CorvaneDividedRows } from '#shared/ui/surfaces/corvane-divided-rows.tsx';
import { CorvaneSurfaceCard } from '#shared/ui/surfaces/corvane-surface-card.tsx';
import { CorvaneText } from '#shared/ui/text/corvane-text.tsx';
import { useCompactLayout } from '#shared/ui/theme/use-compact-layout.ts';
import stage from './application-stage.module.css';
import styles from './corvane-application-review.module.css';

/**
 * The titles serve as React keys, so they must differ from each other. The look of a row comes
 * from this table, but its check mark comes from its position: index 0 gets the icon and the
 * others show index + 1, so 平台审核 shows 2 and 审核结果 shows 3. Reordering the rows means changing that
 * test too. The last step has no look, and clsx leaves the missing class out.
 */
const steps = [
  { title: '资料提交', description: '经营主体资料已提交', status: '已完成', look: styles.done },
  { title: '平台审核', description: '平台正在审核您提交的资料', status: '处理中', look: styles.current },
  { title: '审核结果', description: '审核通过后即可完成入驻', status: '未开始' },
];

interface CorvaneApplicationReviewProps {
  /**
   * Undefined leaves out the 提交时间 row, and the row about the state of the documents then stands
   * alone.
   */
  submittedAt: Date | undefined;
  onRefresh: () => Promise<unknown>;
}

/** Shown while the platform looks at the application. */
export function CorvaneApplicationReview({ submittedAt, onRefresh }: CorvaneApplicationReviewProps) {
  return (
    <CorvaneRefresh onRefresh={onRefresh} className={stage.content}>
      <Hero />
      <CorvaneSurfaceCard className={styles.steps} testId="applicationReviewSteps">
        <ol>
          {steps.map((step, index) => (
            <li
              key={step.title}
              className={clsx(styles.step, step.look)}
              aria-label={`第 ${index + 1} 步，${step.title}，${step.status}`}
            >
              <span className={styles.marker}>
                {index === 0 ? <CorvaneIcon icon="check" size={18} /> : index + 1}
              </span>
              <div className={styles.stepTexts}>
                <CorvaneText className={styles.stepTitle}>{step.title}</CorvaneText>
                <CorvaneText className={styles.stepStatus}>{step.status}</CorvaneText>
                <CorvaneText as="p" variant="secondary" className={styles.description}>
                  {step.description}
                </CorvaneText>
              </div>
            </li>
          ))}
        </ol>
      </CorvaneSurfaceCard>
      <CorvaneSurfaceCard className={styles.facts} testId="applicationReviewInfo">
        <CorvaneDividedRows indent={58}>
          {submittedAt && <InfoRow icon="clock" label="提交时间" value={timeText(submittedAt)} />}
          <InfoRow icon="document" label="资料状态" value="审核期间暂不可修改" />
        </CorvaneDividedRows>
      </CorvaneSurfaceCard>
    </CorvaneRefresh>
  );
}

function Hero() {
  // The ref has to go on the outer element, and the resulting flag is written there as
  // data-compact. The text limit 21 / 16 is 1.3125.
  const [hero, isCompact] = useCompactLayout({ minWidth: 330, maxTextScale: 21 / 16 });
  return (
    <div ref={hero} className={styles.hero} data-compact={isCompact}>
      <svg className={styles.wave} viewBox="0 0 100 40" preserveAspectRatio="none" aria-hidden="true">
        <path d="M0 32C18 30 26 10 48 8S80 14 100 12V40H0Z" />
      </svg>
      <div className={styles.heroContent}>
        <img src={reviewPicture} alt="" />
        <CorvaneText as="h2" className={styles.heroTitle}>
          资料已提交
        </CorvaneText>
        <CorvaneText className={styles.heroStatus}>平台审核中</CorvaneText>
        <CorvaneText as="p" className={styles.heroHint}>
          请耐心等待，可下拉刷新查看最新审核结果
        </CorvaneText>
      </div>
    </div>
  );
}

const InfoRow = ({ icon, label, value }: { icon: IconName; label: string; value: string }) => (
  <div className={styles.info}>
    <CorvaneSettingsIcon icon={icon} tone="orange" size={30} glyphSize={21} />
    <CorvaneText color="onSurfaceVariant">{label}</CorvaneText>
    <CorvaneText className={styles.infoValue}>{value}</CorvaneText>
  </div>
);

/** 2025年03月07日 09:05 */
function timeText(time: Date) {
  // Relies on dateText giving year, month and day in that order with hyphens between: 2025-03-07
  // splits into 2025, 03 and 07, and the leading zeros stay because the parts remain text.
  const [year, month, day] = dateText(time).split('-');
  return `${year}年${month}月${day}日 ${clockText(time)}`;
}
