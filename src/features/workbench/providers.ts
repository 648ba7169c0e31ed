/** What the app's root needs of a technician's workbench. */
export { workerOrderAttentionCountProvider } from './application/worker-order-attention-count.ts';
