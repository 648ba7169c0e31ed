import { CorvaneAppBar } from '../bars/corvane-app-bar.tsx';
import { CorvanePage } from '../bars/corvane-page.tsx';
import { CorvaneEmpty } from './corvane-empty.tsx';

/** Holds the place of a page that is being built. */
export const comingPage = (title: string) => (
  <CorvanePage appBar={<CorvaneAppBar title={title} />}>
    <CorvaneEmpty fullPage type="content" title="敬请期待" />
  </CorvanePage>
);
