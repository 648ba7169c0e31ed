import type { ReactNode } from 'react';
import { CorvaneAppBar } from '../bars/corvane-app-bar.tsx';
import { CorvanePage } from '../bars/corvane-page.tsx';
import styles from './corvane-settings-page.module.css';

/** A page of settings: groups of rows, one beneath the other. */
export const CorvaneSettingsPage = ({ title, children }: { title: string; children: ReactNode }) => (
  <CorvanePage appBar={<CorvaneAppBar title={title} />} className={styles.groups}>
    {children}
  </CorvanePage>
);
