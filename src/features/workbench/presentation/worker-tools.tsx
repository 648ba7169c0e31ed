/*
 * Shows a grid of tiles that lead to the technician's setup pages. The tiles are described as
 * plain data, filtered by what the feature flags offer, and drawn by one shared piece of markup. A
 * tap hands the current route to the tile's own open function, so adding a tool takes one more
 * entry and no new markup.
 */
import { postsEnabledProvider, reviewsEnabledProvider } from '#features/client-features/providers.ts';
import { openOwnPosts } from '#features/content/routes.ts';
import { openWorkerReviews } from '#features/reviews/routes.ts';
import { openWorkerSchedule, openWorkerServiceItems } from '#features/schedule/routes.ts';
import { type OpenPage, useRoute } from '#runtime/navigation/index.ts';
import { useValue } from '#runtime/providers/index.ts';
import { CorvanePressable } from '#shared/ui/buttons/corvane-pressable.tsx';
import { CorvaneDisclosureArrow } from '#shared/ui/surfaces/corvane-disclosure-arrow.tsx';
import { CorvaneSectionTitle } from '#shared/ui/surfaces/corvane-section-heading.tsx';
import { CorvaneSurfaceCard } from '#shared/ui/surfaces/corvane-surface-card.tsx';
import { CorvaneText } from '#shared/ui/text/corvane-text.tsx';
import { CorvaneWorkbenchImage, type WorkbenchArtwork } from './corvane-workbench-image.tsx';
import styles from './worker-tools.module.css';

interface Tool {
  /**
   * Also serves as the React key of the tile, so no two tools may share an icon.
   */
  readonly icon: WorkbenchArtwork;
  readonly title: string;
  readonly subtitle: string;
  /**
   * A CSS colour, set inline as the tile's background.
   */
  readonly tint: string;
  /**
   * Called with the page's route on a tap; its result is dropped.
   */
  readonly open: OpenPage;
  /** The backend may switch some of them off. */
  readonly isOffered?: boolean;
}

/** The ways to everything that a technician sets up now and then. */
export function WorkerTools() {
  const route = useRoute();
  // Both flags are watched, so a change in either draws the grid again with or without its tile.
  const hasPosts = useValue(postsEnabledProvider);
  const hasReviews = useValue(reviewsEnabledProvider);
  // The order here is the order on screen. The first two entries leave isOffered out and so don't
  // depend on a flag.
  const tools: readonly Tool[] = [
    {
      icon: 'service_projects',
      title: '服务项目',
      subtitle: '设置可接服务',
      tint: '#fffaf4',
      open: openWorkerServiceItems,
    },
    {
      icon: 'schedule_management',
      title: '排班管理',
      subtitle: '安排可约时间',
      tint: '#f3f8ff',
      open: openWorkerSchedule,
    },
    {
      icon: 'my_activity',
      title: '我的动态',
      subtitle: '管理发布内容',
      tint: '#f1fbf6',
      open: openOwnPosts,
      isOffered: hasPosts,
    },
    {
      icon: 'customer_reviews',
      title: '客户评价',
      subtitle: '查看服务反馈',
      tint: '#faf5ff',
      open: openWorkerReviews,
      isOffered: hasReviews,
    },
  ];
  // The default makes a missing isOffered count as offered; only a false one drops the tile. With
  // posts off and reviews on, three of the four remain, and with both off, two.
  const offered = tools.filter(({ isOffered = true }) => isOffered);
  return (
    <section>
      <CorvaneSectionTitle title="工作管理" />
      <CorvaneSurfaceCard padding={8} radius={16} className={styles.tools} testId="workerHomeToolGrid">
        {offered.map(({ icon, title, subtitle, tint, open }) => (
          <CorvanePressable
            key={icon}
            className={styles.tool}
            style={{ background: tint }}
            onPressed={() => void open(route)}
          >
            <CorvaneWorkbenchImage name={icon} size={44} />
            <span className={styles.texts}>
              <CorvaneText as="div" variant="body" className={styles.title}>
                {title}
              </CorvaneText>
              <CorvaneText as="div" variant="secondary">
                {subtitle}
              </CorvaneText>
            </span>
            <CorvaneDisclosureArrow size={14} />
          </CorvanePressable>
        ))}
      </CorvaneSurfaceCard>
    </section>
  );
}
