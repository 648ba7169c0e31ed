import { BrowserHost } from './browser-host.ts';
import { withEndingCalls } from './ending-calls.ts';
import type { Host } from './host.ts';
import { nativeObject, WebViewHost } from './webview-host.ts';

export * from './contract.ts';
export { type Host, HostError, HostMethodMissing, hostTextForPeople } from './host.ts';

const native = nativeObject();

/** The phone's native host where there is one, else the browser doing the same job. One per process. */
export const host: Host = withEndingCalls(native ? new WebViewHost(native) : new BrowserHost(), {
  isBrowser: !native && !globalThis.window?.__hostScene,
});
