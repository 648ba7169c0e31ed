/** What other features draw with, and the hooks that go with it. */
export { useUnpaidOrder } from './presentation/use-unpaid-order.tsx';
