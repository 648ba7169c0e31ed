import type { EndpointCalls } from './record-requests.ts';

export const orderCalls: readonly EndpointCalls[] = [];
