/** Draws the photographs of the demo, always the same ones: `npx tsx scripts/build-demo-media.ts`. */
import { mkdir, writeFile } from 'node:fs/promises';
import { dirname } from 'node:path';
import { fileURLToPath } from 'node:url';
import { chromium } from '@playwright/test';
import { findChromium } from './chromium.ts';
import { banners } from './demo-media/banners.ts';
import { technicians } from './demo-media/portraits.ts';
import { posts } from './demo-media/posts.ts';
import { services } from './demo-media/services.ts';

const folder = fileURLToPath(new URL('../demo/media/', import.meta.url));
const browser = await chromium.launch({ executablePath: findChromium() });
const page = await browser.newPage();

for (const [name, svg] of [...technicians, ...services, ...banners, ...posts]) {
  const file = `${folder}${name}.webp`;
  await mkdir(dirname(file), { recursive: true });
  await writeFile(file, await photograph(svg));
}
await browser.close();

/** The real service keeps photographs, not drawings, and canvases read no other kind everywhere. */
async function photograph(svg: string): Promise<Buffer> {
  const address = await page.evaluate(async (source) => {
    const pixelsPerUnit = 2.4;
    const image = new Image();
    image.src = `data:image/svg+xml,${encodeURIComponent(source)}`;
    await image.decode();
    const canvas = document.createElement('canvas');
    canvas.width = image.width * pixelsPerUnit;
    canvas.height = image.height * pixelsPerUnit;
    canvas.getContext('2d')?.drawImage(image, 0, 0, canvas.width, canvas.height);
    return canvas.toDataURL('image/webp', 0.82);
  }, svg);
  return Buffer.from(address.slice(address.indexOf(',') + 1), 'base64');
}
