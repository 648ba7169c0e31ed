import { readFileSync } from 'node:fs';
import type { Area } from '../area.ts';

const documents = ['user-agreement', 'privacy-policy', 'help-center', 'technical-support'];

/** The public documents that the consent dialog and the settings link to. */
export const legal: Area = {
  name: 'legal',
  open({ api }) {
    for (const name of documents) {
      const page = readFileSync(new URL(`../legal/${name}.html`, import.meta.url), 'utf8');
      api.get(`/public/legal/${name}.html`, (c) => c.html(page));
    }
    return {};
  },
};
