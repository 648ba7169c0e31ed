/** A provider that can't have a value by the way it was declared or bound; trying again won't help. */
export class ProviderError extends Error {
  override readonly name = 'ProviderError';
}
