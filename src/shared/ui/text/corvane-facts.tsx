import styles from './corvane-facts.module.css';
import { moneyText } from './money-text.tsx';

/** `3月7日 09:05 · 120分钟`: where that needs two lines, the dot between them goes. */
export const CorvaneFacts = ({ text }: { text: string }) => (
  <span className={styles.room}>
    <span className={styles.facts}>
      {text.split(' · ').map((fact, place) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: two may say the same, such as services of an hour and of two
        <span key={place} className={styles.fact}>
          {place > 0 && <span className={styles.dot}> · </span>}
          {moneyText(fact)}
        </span>
      ))}
    </span>
  </span>
);
