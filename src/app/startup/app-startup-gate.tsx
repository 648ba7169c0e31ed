import { type ReactNode, useEffect, useEffectEvent, useState } from 'react';
import { useValue } from '#runtime/providers/index.ts';
import { AppStartupVisibility } from '#shared/application/app-startup-visibility.ts';
import { AppSplash } from './app-splash.tsx';
import styles from './app-startup-gate.module.css';
import { startupProgressProvider } from './first-screen.ts';

const shortestSplashMs = 1_500;
const longestWaitForDataMs = 3_000;

/** Keeps the splash above the app until its first screen is ready. What lies beneath already loads. */
export function AppStartupGate({ onComplete, children }: { onComplete: () => void; children: ReactNode }) {
  const [completed, setCompleted] = useState(false);
  const complete = () => {
    setCompleted(true);
    onComplete();
  };
  return (
    <AppStartupVisibility value={completed}>
      <div className={styles.application} inert={!completed}>
        {children}
      </div>
      {!completed && <WaitingSplash onOver={complete} />}
    </AppStartupVisibility>
  );
}

function WaitingSplash({ onOver }: { onOver: () => void }) {
  const { canEnter, ready } = useValue(startupProgressProvider);
  const seen = useElapsed(shortestSplashMs);
  const waitedEnough = useElapsed(longestWaitForDataMs);
  const over = canEnter && seen && (ready || waitedEnough);
  const notify = useEffectEvent(onOver);
  useEffect(() => {
    if (over) notify();
  }, [over]);
  return <AppSplash />;
}

function useElapsed(milliseconds: number) {
  const [elapsed, setElapsed] = useState(false);
  useEffect(() => {
    const timer = setTimeout(() => setElapsed(true), milliseconds);
    return () => clearTimeout(timer);
  }, [milliseconds]);
  return elapsed;
}
