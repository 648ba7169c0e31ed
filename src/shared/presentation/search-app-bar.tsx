import type { ReactNode } from 'react';
import { CorvaneAppBar } from '#shared/ui/bars/corvane-app-bar.tsx';
import styles from './search-app-bar.module.css';

/** The bar of a page on which places are searched for: the search is beneath the title. */
export const SearchAppBar = ({ title, children }: { title: string; children: ReactNode }) => (
  <CorvaneAppBar title={title} bottom={<div className={styles.search}>{children}</div>} />
);
