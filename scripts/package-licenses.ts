import { readdirSync, readFileSync } from 'node:fs';
import { join } from 'node:path';
import type { Plugin, Rolldown } from 'vite';

/**
 * Ships one file with the licences of all packages that the app is made of. Vite has an option for that,
 * which leaves out the packages of workers: they are bundled apart, by `worker.plugins`.
 */
export function packageLicenses(fileName: string): { app: Plugin; worker: Plugin } {
  const folders = new Set<string>();
  const collect = (bundle: Rolldown.OutputBundle) => {
    for (const chunk of Object.values(bundle)) {
      for (const id of chunk.type === 'chunk' ? chunk.moduleIds : []) {
        const [folder] = /^.*\/node_modules\/(@[^/]+\/)?[^/]+/.exec(id) ?? [];
        if (folder) folders.add(folder);
      }
    }
  };
  return {
    app: {
      name: 'package-licenses',
      apply: 'build',
      generateBundle(_, bundle) {
        collect(bundle);
        const source = [...folders].map(licenseOf).sort().join('\n\n');
        this.emitFile({ type: 'asset', fileName, source });
      },
    },
    worker: {
      name: 'package-licenses-of-workers',
      generateBundle: (_, bundle) => collect(bundle),
    },
  };
}

/** The licence of a package in its own words, where it brings them. */
function licenseOf(folder: string): string {
  const { name, version, license } = JSON.parse(readFileSync(join(folder, 'package.json'), 'utf8'));
  const file = readdirSync(folder).find((each) => /^(licen[cs]e|copying)/i.test(each));
  const text = file ? readFileSync(join(folder, file), 'utf8').trim() : '';
  return `## ${name} ${version} (${license})\n\n${text}`.trim();
}
