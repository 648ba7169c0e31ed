import { SignedInPage } from './signed-in-page.tsx';

export const WorkerShell = () => <SignedInPage title="工作台" />;
