import { readdirSync, readFileSync } from 'node:fs';
import { resolve } from 'node:path';
import { expect, test } from 'vitest';

/** Which features each one draws, reads or computes with. Opening a page by `routes.ts` doesn't count: it loads later. */
function leanings(): ReadonlyMap<string, ReadonlySet<string>> {
  const found = new Map<string, Set<string>>();
  const folder = resolve(import.meta.dirname);
  for (const file of readdirSync(folder, { recursive: true, encoding: 'utf8' })) {
    if (!/\.tsx?$/.test(file) || /\.test\.|\/testing\//.test(file)) continue;
    const feature = file.split('/')[0] as string;
    const others = found.get(feature) ?? new Set();
    found.set(feature, others);
    const source = readFileSync(resolve(folder, file), 'utf8');
    for (const [, other, door] of source.matchAll(/from '#features\/([\w-]+)\/([^']+)'/g)) {
      if (other && door !== 'routes.ts') others.add(other);
    }
  }
  return found;
}

test('no feature leans on itself by way of others', () => {
  const features = leanings();
  const wayBack = (to: string, path: readonly string[]): readonly string[] | undefined => {
    for (const next of features.get(path.at(-1) as string) ?? []) {
      if (next === to) return [...path, to];
      const found = path.includes(next) ? undefined : wayBack(to, [...path, next]);
      if (found) return found;
    }
  };
  const circles = [...features.keys()].flatMap((feature) => wayBack(feature, [feature])?.join(' → ') ?? []);
  expect(circles).toEqual([]);
});
