import type { ReactNode } from 'react';
import styles from './chat-media-delivery-overlay.module.css';

interface ChatMediaDeliveryOverlayProps {
  /** A `ChatDeliveryStatus` with `overMedia`, if there is something to say. */
  status: ReactNode;
  children: ReactNode;
}

/** Says on a picture or video how far it has got. */
export const ChatMediaDeliveryOverlay = ({ status, children }: ChatMediaDeliveryOverlayProps) => (
  <div className={styles.media}>
    {children}
    {status && <div className={styles.status}>{status}</div>}
  </div>
);
