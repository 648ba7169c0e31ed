export { useModeSwitch } from './presentation/use-mode-switch.ts';
