/** Draws the animation of pull to refresh, a cloud that hops: `npx tsx scripts/build-refresh-animation.ts`. */
import { writeFileSync } from 'node:fs';
import { chromium } from '@playwright/test';
import gifenc from 'gifenc';
import { findChromium } from './chromium.ts';

/** Twice the size that it is shown in. */
const size = 160;
const frames = 20;
const frameMs = 50;
const file = new URL('../src/assets/images/corvane-refresh.gif', import.meta.url);

/** One moment of the loop; `time` runs from 0 to 1. */
function drawing(time: number): string {
  const height = Math.abs(Math.sin(time * Math.PI));
  const squash = Math.max(0, 0.25 - height) * 0.5;
  const spark = (delay: number) => Math.max(0, Math.sin((time + delay) * 2 * Math.PI));
  const eyes = time > 0.42 && time < 0.55 ? 'M33 36h3M44 36h3' : 'M34.5 36v.1M45.5 36v.1';
  return `
    <svg xmlns="http://www.w3.org/2000/svg" width="${size}" height="${size}" viewBox="0 0 80 80" fill="none"
      stroke="#1f1f1f" stroke-width="1.8" stroke-linecap="round" stroke-linejoin="round">
      <circle cx="40" cy="37" r="32" fill="#fff6c7" stroke="none"/>
      <ellipse cx="40" cy="73" rx="${20 - height * 7}" ry="2.4" fill="#e4e5e6" stroke="none"/>
      <g transform="translate(40 ${60 - height * 13}) scale(${1 + squash} ${1 - squash}) translate(-40 -52)">
        <path d="M24 52a10.5 10.5 0 0 1-1-21 15 15 0 0 1 28.5-3 12.2 12.2 0 0 1 4 24Z" fill="#fff"/>
        <path d="${eyes}" stroke-width="2.8"/>
        <path d="M37 41.5c1.5 2.400 4.5 2.400 6 0"/>
      </g>
      ${sparkAt(13, 22, spark(0))}
      ${sparkAt(67, 18, spark(0.5))}
    </svg>`;
}

const sparkAt = (x: number, y: number, scale: number) =>
  `<path transform="translate(${x} ${y}) scale(${scale})" fill="#ffe60f" stroke="none"
    d="M0-7C.9-1.8 1.8-.9 7 0 1.8.9.9 1.8 0 7-.9 1.8-1.8.9-7 0-1.8-.9-.9-1.8 0-7Z"/>`;

const browser = await chromium.launch({ executablePath: findChromium() });
const page = await browser.newPage();
const gif = gifenc.GIFEncoder();
for (let frame = 0; frame < frames; frame += 1) {
  const pixels = Uint8Array.from(await page.evaluate(pixelsOf, { svg: drawing(frame / frames), size }));
  const palette = gifenc.quantize(pixels, 64, { format: 'rgba4444', oneBitAlpha: true });
  gif.writeFrame(gifenc.applyPalette(pixels, palette, 'rgba4444'), size, size, {
    palette,
    delay: frameMs,
    transparent: true,
    transparentIndex: palette.findIndex((color) => color[3] === 0),
    // Each frame starts from nothing, or what moved away would stay.
    dispose: 2,
  });
}
gif.finish();
writeFileSync(file, gif.bytes());
await browser.close();

/** Runs in the page. */
async function pixelsOf({ svg, size }: { svg: string; size: number }): Promise<number[]> {
  const picture = new Image();
  picture.src = `data:image/svg+xml,${encodeURIComponent(svg)}`;
  await picture.decode();
  const context = new OffscreenCanvas(size, size).getContext('2d') as OffscreenCanvasRenderingContext2D;
  context.drawImage(picture, 0, 0);
  return Array.from(context.getImageData(0, 0, size, size).data);
}
