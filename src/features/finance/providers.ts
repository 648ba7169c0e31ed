/** What the application's root needs of a technician's finances. */
export { workerFinanceRepositoryProvider } from './domain/worker-finance-repository.ts';
