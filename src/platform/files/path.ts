/** The names along a path. Names made from outside input could lead elsewhere, so odd ones are refused. */
export function segmentsOf(path: string): readonly string[] {
  const segments = path.split('/');
  if (segments.some((name) => name === '' || name === '.' || name === '..' || name.includes('\\'))) {
    throw new TypeError('A file path must be names joined by single slashes');
  }
  return segments;
}

export function splitPath(path: string): { readonly folder: readonly string[]; readonly name: string } {
  const segments = segmentsOf(path);
  return { folder: segments.slice(0, -1), name: segments.at(-1) ?? '' };
}
