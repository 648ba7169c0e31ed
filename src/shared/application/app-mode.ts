/** One account uses the app as a customer or as a technician. */
export type AppMode = 'customer' | 'worker';
