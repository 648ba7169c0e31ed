import { CorvaneEmptyImage, type CorvaneEmptyType } from '#shared/ui/states/corvane-empty.tsx';
import styles from './section-empty.module.css';

/** Says in one line that a section of a technician's page has nothing to show. */
export const SectionEmpty = ({ type, text }: { type: CorvaneEmptyType; text: string }) => (
  <div className={styles.box}>
    <CorvaneEmptyImage type={type} width={72} height={58} />
    {text}
  </div>
);
