import { clsx } from 'clsx';
import { useEffect, useState, useSyncExternalStore } from 'react';
import { CorvaneIcon } from '../icons/corvane-icon.tsx';
import { CorvaneText } from '../text/corvane-text.tsx';
import { shownToast, type Toast } from './corvane-toast.ts';
import styles from './corvane-toast-overlay.module.css';

const fadeInMs = 180;
const fadeOutMs = 140;

/** Where toasts appear: goes once into the overlay of the navigation. */
export function CorvaneToastOverlay() {
  const toast = useSyncExternalStore(shownToast.subscribe, shownToast.get);
  // The live region stays: a screen reader only announces what changes inside one that it already knows.
  return (
    <div className={styles.area} role="status">
      {toast && <ToastView key={toast.id} toast={toast} />}
    </div>
  );
}

function ToastView({ toast }: { toast: Toast }) {
  const [leaving, setLeaving] = useState(false);
  useEffect(() => {
    const seenMs = fadeInMs + toast.durationMs;
    const timers = [
      setTimeout(() => setLeaving(true), seenMs),
      setTimeout(() => shownToast.end(toast), seenMs + fadeOutMs),
    ];
    return () => timers.forEach(clearTimeout);
  }, [toast]);
  return (
    <div className={clsx(styles.toast, leaving && styles.leaving)} data-testid="toast">
      <CorvaneIcon icon={toast.type} size={20} color={toast.type} />
      <CorvaneText maxLines={3}>{toast.message}</CorvaneText>
    </div>
  );
}
