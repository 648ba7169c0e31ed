/**
 * Cuts the two figure fonts out of an open font: `npx tsx scripts/build-fonts.ts`.
 * Prices keep the font's own widths and its figures of one width; timers only need the latter.
 */
import { readFileSync, writeFileSync } from 'node:fs';
import subsetFont from 'subset-font';

const source = 'node_modules/@fontsource/barlow';

const fonts = [
  { file: 'duderu-price', weight: 600, characters: '0123456789¥,.+-−' },
  { file: 'corvane-timer', weight: 700, characters: '0123456789:.-' },
];

for (const { file, weight, characters } of fonts) {
  const font = readFileSync(`${source}/files/barlow-latin-${weight}-normal.woff2`);
  const figures = await subsetFont(font, characters, { targetFormat: 'woff2' });
  writeFileSync(`src/assets/fonts/${file}.woff2`, figures);
}

// The licence names the copyright once per file of the family; once is enough.
const license = readFileSync(`${source}/LICENSE`, 'utf8').replace(/ Barlow-\w+\.ttf: .*/, '');
writeFileSync(
  'src/assets/legal/duderu-price-notice.txt',
  `DuderuPrice and CorvaneTimer hold the figures of the font Barlow, cut down and renamed.\n\n${license}`,
);
