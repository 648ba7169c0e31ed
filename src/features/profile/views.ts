/** What other features draw with, and the hooks that go with it. */
export { usePhoneBindingGate } from './presentation/phone-binding-gate.ts';
export { pickAvatar } from './presentation/pick-avatar.ts';
export { ProfileAvatar } from './presentation/profile-avatar.tsx';
export { WorkerDetailsFields } from './presentation/worker-details-fields.tsx';
