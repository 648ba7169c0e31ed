import { CorvaneText } from '#shared/ui/text/corvane-text.tsx';
import styles from './flow-heading.module.css';

interface FlowHeadingProps {
  title: string;
  text: string;
  centered?: boolean;
}

/** Says at the top of a form on site what it is for. */
export const FlowHeading = ({ title, text, centered = false }: FlowHeadingProps) => (
  <div className={styles.heading} data-centered={centered}>
    <CorvaneText as="h2" variant="sectionTitle">
      {title}
    </CorvaneText>
    <CorvaneText as="p" variant="body" color="textSecondary">
      {text}
    </CorvaneText>
  </div>
);
