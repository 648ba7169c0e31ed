/** A provider that can't give a value by the way it was declared or bound; trying again won't help. */
export class ProviderError extends Error {
  override readonly name = 'ProviderError';
}
