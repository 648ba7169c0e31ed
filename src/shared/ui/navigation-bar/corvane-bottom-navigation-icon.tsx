import { useEffect, useRef, useState } from 'react';
import { wantsLessMotion } from '#runtime/gestures/less-motion.ts';
import { useAppStartupVisibility } from '#shared/application/app-startup-visibility.ts';
import styles from './corvane-bottom-navigation-icon.module.css';
import { type NavigationIcon, navigationDrawing } from './navigation-icons.ts';

interface IconProps {
  icon: NavigationIcon;
}

export function CorvaneBottomNavigationIcon({ icon }: IconProps) {
  return <StillIcon icon={icon} state="default" />;
}

/** The icon of the item that has just been selected. It moves once, if somebody sees it and likes things to move. */
export function CorvaneAnimatedNavigationIcon({ icon }: IconProps) {
  const visible = useAppStartupVisibility();
  const [moves] = useState(visible && !wantsLessMotion());
  return moves ? <MovingIcon icon={icon} /> : <StillIcon icon={icon} state="selected" />;
}

function MovingIcon({ icon }: IconProps) {
  const stage = useRef<HTMLSpanElement>(null);
  const [standIn, setStandIn] = useState<'default' | 'selected' | undefined>('default');
  useEffect(() => {
    let remove: (() => void) | undefined;
    let wanted = true;
    loadAnimations().then(
      ({ playNavigationAnimation }) => {
        if (!wanted || !stage.current) return;
        remove = playNavigationAnimation(stage.current, icon);
        setStandIn(undefined);
      },
      () => setStandIn('selected'),
    );
    return () => {
      wanted = false;
      remove?.();
    };
  }, [icon]);
  return (
    <>
      <span ref={stage} className={styles.drawing} hidden={standIn !== undefined} aria-hidden />
      {standIn && <StillIcon icon={icon} state={standIn} />}
    </>
  );
}

/** The player is heavy: it comes when the first icon wants to move. */
const loadAnimations = () => import('./navigation-animations.ts');

function StillIcon({ icon, state }: IconProps & { state: 'default' | 'selected' }) {
  const drawing = { __html: navigationDrawing(icon, state) };
  // biome-ignore lint/security/noDangerouslySetInnerHtml: the drawings are part of the app
  return <span className={styles.drawing} aria-hidden dangerouslySetInnerHTML={drawing} />;
}
