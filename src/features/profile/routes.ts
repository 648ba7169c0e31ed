export { openPhoneBinding, usePhoneBindingGate } from './presentation/phone-binding-gate.ts';
