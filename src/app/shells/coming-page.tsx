import { CorvaneAppBar } from '#shared/ui/bars/corvane-app-bar.tsx';
import { CorvanePage } from '#shared/ui/bars/corvane-page.tsx';
import { CorvaneEmpty, type CorvaneEmptyType } from '#shared/ui/states/corvane-empty.tsx';

/** Holds the place of a page that the application doesn't have yet. */
export function ComingPage({ title, type }: { title: string; type: CorvaneEmptyType }) {
  return (
    <CorvanePage appBar={<CorvaneAppBar title={title} />}>
      <CorvaneEmpty fullPage type={type} title="敬请期待" />
    </CorvanePage>
  );
}
