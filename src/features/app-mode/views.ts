/** What other features draw with, and the hooks that go with it. */
export { useModeSwitch } from './presentation/use-mode-switch.ts';
