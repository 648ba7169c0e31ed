import { readFileSync } from 'node:fs';
import type { Area } from '../area.ts';

const titles = {
  'user-agreement': '用户协议',
  'privacy-policy': '隐私政策',
  'help-center': '帮助中心',
  'technical-support': '技术支持',
};

/** The public documents that the consent dialog, the settings and the documents themselves link to. */
export const legal: Area = {
  name: 'legal',
  open({ api }) {
    const style = read('legal.css');
    for (const name of Object.keys(titles)) {
      const others = Object.entries(titles).filter(([other]) => other !== name);
      const links = others.map(([other, title]) => `<a href="${other}.html">${title}</a>`).join('\n');
      // The app shows a document outside of its folder, so that it must bring its style along.
      const page = read(`${name}.html`)
        .replace('</head>', `<style>${style}</style></head>`)
        .replace('</body>', `<nav>${links}</nav></body>`);
      api.get(`/public/legal/${name}.html`, (c) => c.html(page));
    }
    return {};
  },
};

const read = (file: string) => readFileSync(new URL(`../legal/${file}`, import.meta.url), 'utf8');
