import { useSyncExternalStore } from 'react';
import unseen from '../text/corvane-unseen-text.module.css';
import { announcements } from './announce.ts';

/** Where screen readers find what is only said: goes once into the overlay of the navigation. */
export function AnnouncementsOverlay() {
  const said = useSyncExternalStore(announcements.subscribe, announcements.get);
  return (
    <div className={unseen.text} role="log">
      {said.map(({ id, text }) => (
        <p key={id}>{text}</p>
      ))}
    </div>
  );
}
