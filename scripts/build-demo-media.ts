/** Draws the photographs of the demo, always the same ones: `npx tsx scripts/build-demo-media.ts`. */
import { mkdir, readFile, writeFile } from 'node:fs/promises';
import { dirname } from 'node:path';
import { fileURLToPath } from 'node:url';
import { chromium } from '@playwright/test';
import { findChromium } from './chromium.ts';
import { banners } from './demo-media/banners.ts';
import { people } from './demo-media/portraits.ts';
import { posts } from './demo-media/posts.ts';
import { services } from './demo-media/services.ts';

const folder = fileURLToPath(new URL('../demo/media/', import.meta.url));
const browser = await chromium.launch({ executablePath: findChromium() });
const page = await browser.newPage();

for (const [name, svg] of [...people, ...services, ...banners, ...posts]) {
  const file = `${folder}${name}.webp`;
  await mkdir(dirname(file), { recursive: true });
  await writeFile(file, await photograph(svg));
}
await mkdir(`${folder}chats`, { recursive: true });
await writeFile(`${folder}chats/foot-bath.webm`, await film(`${folder}posts/foot-bath.webp`));
await browser.close();

/** Moves slowly over a photograph for five seconds, as somebody does who shows what they have prepared. */
async function film(photograph: string): Promise<Buffer> {
  const source = `data:image/webp;base64,${(await readFile(photograph)).toString('base64')}`;
  const address = await page.evaluate(async (source) => {
    const image = new Image();
    image.src = source;
    await image.decode();
    const canvas = document.createElement('canvas');
    canvas.width = 360;
    canvas.height = Math.round((360 * image.height) / image.width);
    const pen = canvas.getContext('2d') as CanvasRenderingContext2D;
    const recorder = new MediaRecorder(canvas.captureStream(24), {
      mimeType: 'video/webm;codecs=vp8',
      videoBitsPerSecond: 350_000,
    });
    const parts: Blob[] = [];
    recorder.ondataavailable = ({ data }) => parts.push(data);
    const stopped = new Promise((resolve) => {
      recorder.onstop = resolve;
    });
    recorder.start();
    const start = performance.now();
    for (let elapsed = 0; elapsed < 5000; elapsed = performance.now() - start) {
      const scale = (canvas.height / image.height) * (1.1 + elapsed / 20_000);
      const spareWidth = image.width * scale - canvas.width;
      const left = -spareWidth * (0.5 + Math.sin(elapsed / 1600) / 4);
      pen.drawImage(image, left, 0, image.width * scale, image.height * scale);
      await new Promise(requestAnimationFrame);
    }
    recorder.stop();
    await stopped;
    const reader = new FileReader();
    reader.readAsDataURL(new Blob(parts));
    await new Promise((resolve) => {
      reader.onload = resolve;
    });
    return reader.result as string;
  }, source);
  return Buffer.from(address.slice(address.indexOf(',') + 1), 'base64');
}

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
