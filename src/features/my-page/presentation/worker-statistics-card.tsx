/*
 * Shows four tappable figures and fetches statistics only for an approved technician. OwnFigures
 * reads the statistics provider and passes its value to Figures, which is also used without
 * statistics for everybody else. Figure turns whatever hasn't got a value into a dash, so loading,
 * failure and absence need no layout of their own. The years of experience come from the profile
 * and therefore don't wait for the statistics.
 */
import experiencePicture from '#assets/images/worker-my-stat-experience.svg';
import positivePicture from '#assets/images/worker-my-stat-positive.svg';
import ratingPicture from '#assets/images/worker-stat-rating.svg';
import ordersPicture from '#assets/workbench/today_orders.svg';
import { openWorkerOrders } from '#features/order-pages/routes.ts';
import type { WorkerProfile } from '#features/profile/domain/worker-profile.ts';
import { openWorkerPublicProfile } from '#features/profile/routes.ts';
import { openWorkerReviews } from '#features/reviews/routes.ts';
import { useRoute } from '#runtime/navigation/index.ts';
import { useProviders, useValue } from '#runtime/providers/index.ts';
import { CorvaneButton } from '#shared/ui/buttons/corvane-button.tsx';
import { CorvanePressable } from '#shared/ui/buttons/corvane-pressable.tsx';
import { CorvaneSurfaceCard } from '#shared/ui/surfaces/corvane-surface-card.tsx';
import { useTextScale } from '#shared/ui/theme/text-scale.tsx';
import {
  positivePercent,
  type WorkerMyStatistics,
  workerMyStatisticsProvider,
} from '../application/worker-my-statistics.ts';
import styles from './worker-my-page.module.css';

/** What the technician has achieved, in four figures. Somebody who hasn't worked yet has only one of them. */
export const WorkerStatisticsCard = ({ profile }: { profile: WorkerProfile }) => (
  <CorvaneSurfaceCard className={styles.statistics}>
    {profile.stage === 'approved' ? <OwnFigures profile={profile} /> : <Figures profile={profile} />}
  </CorvaneSurfaceCard>
);

/**
 * Kept apart from Figures so that the provider is read only where this component is mounted, that
 * is, after the approval.
 */
function OwnFigures({ profile }: { profile: WorkerProfile }) {
  const providers = useProviders();
  // The value may be undefined, and the figures are drawn all the same. An error only adds a
  // button beneath them, which invalidates the provider to have it load again.
  const { value, hasError } = useValue(workerMyStatisticsProvider);
  return (
    <>
      <Figures profile={profile} statistics={value} />
      {hasError && (
        <CorvaneButton
          type="text"
          size="small"
          label="统计加载失败，点击重试"
          onPressed={() => providers.invalidate(workerMyStatisticsProvider)}
        />
      )}
    </>
  );
}

/**
 * The statistics may be left out or passed as undefined; both come to the same in Figures.
 */
interface FiguresProps {
  profile: WorkerProfile;
  statistics?: WorkerMyStatistics | undefined;
}

function Figures({ profile, statistics }: FiguresProps) {
  const route = useRoute();
  // Above a text scale of about 1.357 the four figures stand two by two.
  const columns = useTextScale() > 19 / 14 ? 2 : 4;
  // Stays undefined without statistics, so positivePercent is never called with nothing. The
  // rating is similarly guarded and gets one decimal: 5 becomes 5.0.
  const positive = statistics && positivePercent(statistics.reviews);
  const reviews = () => void openWorkerReviews(route);
  return (
    <div className={styles.figures} style={{ gridTemplateColumns: `repeat(${columns}, minmax(0, 1fr))` }}>
      <Figure
        label="服务订单"
        picture={ordersPicture}
        value={statistics?.completedOrders}
        onTap={() => void openWorkerOrders(route, 'completed')}
      />
      <Figure
        label="服务评分"
        picture={ratingPicture}
        value={statistics?.reviews.averageRating?.toFixed(1)}
        onTap={reviews}
      />
      <Figure label="好评率" picture={positivePicture} value={positive} unit="%" onTap={reviews} />
      <Figure
        label="从业时长"
        picture={experiencePicture}
        value={profile.yearsExperience}
        unit="年"
        onTap={() => void openWorkerPublicProfile(route)}
      />
    </div>
  );
}

/**
 * Null and undefined both stand for a figure that isn't known.
 */
interface FigureProps {
  label: string;
  picture: string;
  value: number | string | null | undefined;
  unit?: string;
  onTap: () => void;
}

/**
 * The loose comparison catches null and undefined but not 0, so no completed orders show as 0 and
 * not as a dash. The unit goes only with a value: 98 becomes 98%, an unknown share just the dash.
 */
const Figure = ({ label, picture, value, unit = '', onTap }: FigureProps) => (
  <CorvanePressable className={styles.figureCell} onPressed={onTap}>
    <img src={picture} width={24} height={24} alt="" />
    <span className={styles.figure}>{value == null ? '—' : `${value}${unit}`}</span>
    <span className={styles.figureLabel}>{label}</span>
  </CorvanePressable>
);
