import { clsx } from 'clsx';
import invitationTitle from '#assets/images/profile-invitation-title.svg';
import { CorvanePressable } from '#shared/ui/buttons/corvane-pressable.tsx';
import { CorvaneDisclosureArrow } from '#shared/ui/surfaces/corvane-disclosure-arrow.tsx';
import { CorvaneText } from '#shared/ui/text/corvane-text.tsx';
import { useTextScale } from '#shared/ui/theme/text-scale.tsx';
import styles from './corvane-profile-scene-card.module.css';

interface CorvaneProfileSceneCardProps {
  title: string;
  subtitle: string;
  /** The address of the picture behind the texts; what it shows is at its right. */
  image: string;
  onTap: () => void;
  /** The one card that invites friends: its title is drawn, and a round mark asks to press it. */
  featured?: boolean;
  testId?: string;
}

/** A large card under 我的 that leads elsewhere. */
export function CorvaneProfileSceneCard({
  title,
  subtitle,
  image,
  onTap,
  featured = false,
  testId,
}: CorvaneProfileSceneCardProps) {
  const isTextLarge = useTextScale() > 1.1;
  return (
    <div className={clsx(styles.card, featured && styles.featured, isTextLarge && styles.stacked)}>
      <CorvanePressable
        className={styles.scene}
        style={{ backgroundImage: `url("${image}")` }}
        onPressed={onTap}
        testId={testId}
      >
        <span className={styles.texts}>
          {featured ? (
            <img className={styles.drawnTitle} src={invitationTitle} alt={title} />
          ) : (
            <span className={styles.title}>
              <CorvaneText>{title}</CorvaneText>
              <CorvaneDisclosureArrow size={20} color="#756d63" />
            </span>
          )}
          <CorvaneText className={styles.subtitle}>{subtitle}</CorvaneText>
        </span>
        {featured && (
          <span className={styles.mark}>
            <CorvaneDisclosureArrow color="surface" />
          </span>
        )}
      </CorvanePressable>
    </div>
  );
}
