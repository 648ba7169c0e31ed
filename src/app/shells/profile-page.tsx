import type { ReactNode } from 'react';
import defaultAvatar from '#assets/images/default-user-avatar.svg';
import { AppVersionSettingsRow } from '#features/app-version/routes.ts';
import { openLegalDocuments } from '#features/legal/routes.ts';
import { useNavigator } from '#runtime/navigation/index.ts';
import { useContainer } from '#runtime/providers/index.ts';
import { CorvaneAvatar } from '#shared/ui/account/corvane-avatar.tsx';
import { CorvanePage } from '#shared/ui/bars/corvane-page.tsx';
import { CorvaneSettingsRow } from '#shared/ui/cells/corvane-settings-row.tsx';
import { CorvaneDividedRows } from '#shared/ui/surfaces/corvane-divided-rows.tsx';
import { CorvaneSurfaceCard } from '#shared/ui/surfaces/corvane-surface-card.tsx';
import { CorvaneText } from '#shared/ui/text/corvane-text.tsx';
import styles from './profile-page.module.css';
import { SignOutCard } from './sign-out-card.tsx';

interface ProfilePageProps {
  avatarUrl?: string | null | undefined;
  title: string;
  subtitle: string;
  /** What only this mode offers. */
  children: ReactNode;
}

/** What customers and technicians both have under 我的. */
export function ProfilePage({ avatarUrl, title, subtitle, children }: ProfilePageProps) {
  const navigator = useNavigator();
  const container = useContainer();
  return (
    <CorvanePage className={styles.page}>
      <header className={styles.header}>
        <CorvaneAvatar imageUrl={avatarUrl} radius={32} fallback={<img src={defaultAvatar} alt="" />} />
        <div className={styles.names}>
          <CorvaneText as="h1" maxLines={1} className={styles.title}>
            {title}
          </CorvaneText>
          <CorvaneText as="p" maxLines={2} className={styles.subtitle}>
            {subtitle}
          </CorvaneText>
        </div>
      </header>
      {children}
      <CorvaneSurfaceCard>
        <CorvaneDividedRows indent={60}>
          <CorvaneSettingsRow
            title="协议与隐私"
            icon="privacy"
            tone="teal"
            onTap={() => void openLegalDocuments(navigator, container)}
          />
          <AppVersionSettingsRow />
        </CorvaneDividedRows>
      </CorvaneSurfaceCard>
      <SignOutCard />
    </CorvanePage>
  );
}
