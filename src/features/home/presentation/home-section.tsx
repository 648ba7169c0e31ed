/*
 * Gives the home's sections a common look: a heading with a "more" action, and a compact message
 * for a section with nothing to list. Neither keeps state; the section that uses them supplies the
 * texts and the handlers.
 */
import { CorvaneButton } from '#shared/ui/buttons/corvane-button.tsx';
import { CorvaneEmptyImage, type CorvaneEmptyType } from '#shared/ui/states/corvane-empty.tsx';
import { CorvaneSectionAction, CorvaneSectionTitle } from '#shared/ui/surfaces/corvane-section-heading.tsx';
import { CorvaneText } from '#shared/ui/text/corvane-text.tsx';
import styles from './home-section.module.css';

interface HomeSectionHeadingProps {
  title: string;
  onMore: () => void;
  testId: string;
}

export const HomeSectionHeading = ({ title, onMore, testId }: HomeSectionHeadingProps) => (
  <div className={styles.heading}>
    <CorvaneSectionTitle title={title} />
    <CorvaneSectionAction onPressed={onMore} testId={testId} />
  </div>
);

interface HomeMessageProps {
  type: CorvaneEmptyType;
  title: string;
  /**
   * Decides whether there is a button at all: without a label, or with an empty one, none is
   * drawn, even if onAction is given.
   */
  actionLabel?: string;
  onAction?: () => void;
}

/** Says in one line why a section is empty, and what to do about it. */
export const HomeMessage = ({ type, title, actionLabel, onAction }: HomeMessageProps) => (
  <div className={styles.message}>
    <CorvaneEmptyImage type={type} width={72} height={58} />
    <CorvaneText className={styles.messageTitle}>{title}</CorvaneText>
    {actionLabel && <CorvaneButton type="text" label={actionLabel} onPressed={onAction} />}
  </div>
);
