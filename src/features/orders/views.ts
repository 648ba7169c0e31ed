/** What other features draw with. */
export { orderFailureText, showOrderFailure } from './presentation/order-failure.ts';
