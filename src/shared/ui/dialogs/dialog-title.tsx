import { useRoute } from '#runtime/navigation/index.ts';
import { CorvaneText } from '../text/corvane-text.tsx';

/** The heading that also names the dialog for those who can't see it. */
export function DialogTitle({ children, className }: { children: string; className?: string }) {
  return (
    <h2 id={useRoute().titleId} className={className}>
      <CorvaneText>{children}</CorvaneText>
    </h2>
  );
}
