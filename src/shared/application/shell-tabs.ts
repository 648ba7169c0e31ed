/** The tabs of the customer's shell. */
export type CustomerTab = 'home' | 'workers' | 'discover' | 'messages' | 'profile';

/** The tabs of the technician's shell. */
export type WorkerTab = 'workbench' | 'orders' | 'messages' | 'profile';
