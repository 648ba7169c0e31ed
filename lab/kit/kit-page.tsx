import { type ReactNode, useState } from 'react';
import styles from './kit-page.module.css';

export interface KitSection {
  id: string;
  title: string;
  /** A component, so that its pieces may keep state. */
  Pieces: () => ReactNode;
}

export function Kit({ sections }: { sections: KitSection[] }) {
  return (
    <main className={styles.page}>
      {sections.map(({ id, title, Pieces }) => (
        <section key={id} id={id}>
          <h2 className={styles.title}>{title}</h2>
          <Pieces />
        </section>
      ))}
    </main>
  );
}

/** One piece, or one piece in several states side by side, with a line on what is seen. */
export function Sample({ name, children, bare }: { name: string; children: ReactNode; bare?: boolean }) {
  return (
    <figure className={styles.sample}>
      <figcaption>{name}</figcaption>
      <div className={bare ? undefined : styles.states}>{children}</div>
    </figure>
  );
}

/** What the last press led to, for people and tests to read. */
export function useOutcome() {
  const [outcome, setOutcome] = useState('–');
  return [<output key="outcome">{outcome}</output>, (value: unknown) => setOutcome(String(value))] as const;
}
