/** The id of a message that only this device has: until the backend gives it another one, it is made of the sender's. */
export const localId = (clientMessageId: string) => `${prefix}${clientMessageId}`;

export const isLocalId = (messageId: string) => messageId.startsWith(prefix);

export const clientMessageIdOf = (localId: string) => localId.slice(prefix.length);

const prefix = 'local:';
