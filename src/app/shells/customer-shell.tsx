import { SignedInPage } from './signed-in-page.tsx';

export const CustomerShell = () => <SignedInPage title="澜栖汇" />;
