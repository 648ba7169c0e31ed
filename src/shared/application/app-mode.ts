/** One account uses the application as a customer or as a technician. */
export type AppMode = 'customer' | 'worker';
