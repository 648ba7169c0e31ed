import { useSyncExternalStore } from 'react';
import { announcements } from './announce.ts';
import styles from './announcements-overlay.module.css';

/** Where screen readers find what is only said: goes once into the overlay of the navigation. */
export function AnnouncementsOverlay() {
  const said = useSyncExternalStore(announcements.subscribe, announcements.get);
  return (
    <div className={styles.area} role="log">
      {said.map(({ id, text }) => (
        <p key={id}>{text}</p>
      ))}
    </div>
  );
}
