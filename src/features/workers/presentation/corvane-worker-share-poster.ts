/*
 * Draws a fixed-size recommendation card on a canvas and returns it as PNG bytes. The link is
 * checked first, then the wordmark and photo load side by side, and only then does drawing begin,
 * so a failed load leaves no half-drawn picture. Layers go on from back to front: gold ground,
 * photo, badge, wave, then texts and QR card. The helpers share one context and set the colours
 * and fonts they need themselves, but rely on the text baseline set once at the start.
 */
import { encode } from 'uqr';
import wordmarkUrl from '#assets/branding/corvane-share-wordmark.svg';
import { StateError } from '#core/errors/state-error.ts';
import { withTimeLimit } from '#core/errors/time-limit.ts';
import { readUrl } from '#core/network/read-url.ts';

/* The layout is the design: all numbers are pixels of the finished picture. */
const width = 1080;
const height = 1440;

const ink = '#3d200b';
const gold = '#ffe000';
const deepGold = '#ffbf00';
const cream = '#fffaec';
const pillYellow = '#ffd64a';
const family = '"PingFang SC", "Noto Sans CJK SC", "Microsoft YaHei", sans-serif';

/**
 * The wave's cream area covers this lower edge over the whole width, so the photo ends in a curve
 * and not in a straight line.
 */
const photoHeight = 1160;
const photoTimeoutMs = 15_000;

export interface WorkerSharePoster {
  readonly displayName: string;
  readonly workerNo: string;
  /** A poster without one says so; one that can't be loaded fails. */
  readonly photoUrl: string | undefined;
  /** Where the QR code leads. */
  readonly shareUrl: string;
}

/** Draws the card with which a technician is recommended, as a PNG. */
export async function renderCorvaneWorkerSharePoster({
  displayName,
  workerNo,
  photoUrl,
  shareUrl,
}: WorkerSharePoster): Promise<Uint8Array> {
  // An address that can't be read has no host here, so it is refused like one of another protocol,
  // before anything is loaded.
  const { protocol, host } = readUrl(shareUrl) ?? {};
  if (!host || !(protocol === 'https:' || protocol === 'http:')) {
    throw new StateError('技师分享链接无效，请重试');
  }
  const [wordmark, photo] = await Promise.all([loadPicture(wordmarkUrl), photoUrl && loadPhoto(photoUrl)]);

  const canvas = document.createElement('canvas');
  canvas.width = width;
  canvas.height = height;
  const context = canvas.getContext('2d');
  if (!context) throw new StateError('海报生成失败，请重试');
  // drawText takes y as the upper edge of a line, which holds only with this baseline.
  context.textBaseline = 'top';
  context.imageSmoothingQuality = 'high';

  context.fillStyle = goldAcross(context, width, height);
  context.fillRect(0, 0, width, height);
  if (photo) drawCover(context, photo);
  else {
    context.fillStyle = cream;
    context.fillRect(0, 0, width, photoHeight);
    drawText(context, '暂无照片', { x: width / 2, y: 480, size: 54, maxWidth: width, centred: true });
  }
  drawBadge(context, wordmark);
  drawWave(context);

  drawText(context, displayName, { x: 92, y: 1080, size: 84, maxWidth: 540, weight: 800 });
  drawPill(context, 78, 1204, 570, 76);
  drawText(context, `技师编号：${workerNo}`, { x: 105, y: 1226, size: 32, maxWidth: 516 });
  stroke(context, new Path2D('M674 1095V1295'), deepGold, 2);
  drawQrCard(context, shareUrl);
  drawPill(context, 710, 1310, 310, 64);
  drawText(context, '扫码查看技师', {
    x: 865,
    y: 1324,
    size: 36,
    maxWidth: 310,
    weight: 600,
    centred: true,
  });

  // toBlob reports through a callback, and gives null when no picture can be made.
  const png = await new Promise<Blob | null>((resolve) => canvas.toBlob(resolve, 'image/png'));
  if (!png) throw new StateError('海报生成失败，请重试');
  return new Uint8Array(await png.arrayBuffer());
}

/** What was fetched without leave to be read can't become part of a picture. */
async function loadPicture(url: string): Promise<HTMLImageElement> {
  const picture = new Image();
  // Must be set before src, which starts the request. A picture from another host drawn without
  // this permission would make toBlob throw.
  picture.crossOrigin = 'anonymous';
  picture.src = url;
  await picture.decode();
  return picture;
}

/**
 * The catch sits inside the limit, so it rewords only failures of the picture itself, not what the
 * limit raises.
 */
const loadPhoto = (url: string) =>
  withTimeLimit(
    photoTimeoutMs,
    loadPicture(url).catch((cause) => {
      throw new StateError('照片加载失败，请重试', { cause });
    }),
  );

function goldAcross(context: CanvasRenderingContext2D, x: number, y: number) {
  const gradient = context.createLinearGradient(0, 0, x, y);
  gradient.addColorStop(0, gold);
  gradient.addColorStop(0.5, deepGold);
  gradient.addColorStop(1, gold);
  return gradient;
}

/** Fills the photo's area; what is too much goes from the sides and from below. */
function drawCover(context: CanvasRenderingContext2D, photo: HTMLImageElement) {
  // The larger scale covers both directions: 2000 by 1000 gives max(0.54, 1.16), so about 931 of
  // the 2000 pixels in width show, from 534 on, and the full height.
  const scale = Math.max(width / photo.naturalWidth, photoHeight / photo.naturalHeight);
  const shownWidth = width / scale;
  const left = (photo.naturalWidth - shownWidth) / 2;
  context.drawImage(photo, left, 0, shownWidth, photoHeight / scale, 0, 0, width, photoHeight);
}

function drawBadge(context: CanvasRenderingContext2D, wordmark: HTMLImageElement) {
  context.fillStyle = goldAcross(context, 420, 240);
  context.fill(new Path2D('M0 0H500C388 38 420 108 341 158C255 213 104 166 0 272Z'));
  const room = { x: 30, y: 16, width: 330, height: 160 };
  // The smaller scale shows the wordmark whole: 660 by 160 becomes 330 by 80, and starts at y 56
  // to sit in the middle.
  const scale = Math.min(room.width / wordmark.naturalWidth, room.height / wordmark.naturalHeight);
  const [shownWidth, shownHeight] = [wordmark.naturalWidth * scale, wordmark.naturalHeight * scale];
  context.drawImage(
    wordmark,
    room.x + (room.width - shownWidth) / 2,
    room.y + (room.height - shownHeight) / 2,
    shownWidth,
    shownHeight,
  );
}

function drawWave(context: CanvasRenderingContext2D) {
  const wave = 'M0 1035C170 900 310 1080 530 1020C760 960 905 850 1080 840';
  context.fillStyle = cream;
  context.fill(new Path2D(`${wave}V1350C900 1460 750 1450 560 1398C300 1320 220 1450 0 1380Z`));
  stroke(context, new Path2D(wave), deepGold, 22);
  // The gold line reaches 11 pixels to either side, so the white one lies along its lower edge.
  // restore keeps the shift out of later drawing.
  context.save();
  context.translate(0, 11);
  stroke(context, new Path2D(wave), '#fff', 5);
  context.restore();
}

function stroke(context: CanvasRenderingContext2D, path: Path2D, color: string, lineWidth: number) {
  context.strokeStyle = color;
  context.lineWidth = lineWidth;
  context.stroke(path);
}

function drawPill(context: CanvasRenderingContext2D, x: number, y: number, w: number, h: number) {
  context.fillStyle = pillYellow;
  context.beginPath();
  context.roundRect(x, y, w, h, h / 2);
  context.fill();
}

interface TextPlace {
  /** The text's start, or its middle. */
  readonly x: number;
  readonly y: number;
  readonly size: number;
  /** A longer text is drawn smaller. */
  readonly maxWidth: number;
  readonly weight?: number;
  readonly centred?: boolean;
}

function drawText(
  context: CanvasRenderingContext2D,
  text: string,
  { x, y, size, maxWidth, weight = 400, centred = false }: TextPlace,
) {
  context.fillStyle = ink;
  context.textAlign = centred ? 'center' : 'left';
  context.font = `${weight} ${size}px ${family}`;
  // Measured at full size first: 720 pixels of text in a place of 540 turn 84 into 63. Text that
  // fits is never enlarged.
  const fitting = Math.min(1, maxWidth / context.measureText(text).width);
  context.font = `${weight} ${size * fitting}px ${family}`;
  context.fillText(text, x, y);
}

/**
 * The centre is that of the white card; size is the most that the code may take with its margin.
 */
const qrBox = { size: 270, centreX: 865, centreY: 1151 };
const quietModules = 4;

/** Where the code is on the poster, and how large its modules are. They are whole pixels, or scanners fail. */
export function placeQrCode(modules: number) {
  const outer = modules + 2 * quietModules;
  // 33 modules make 41 with the margin, and 270 / 41 gives 6 pixels each. The largest QR code has
  // 177 modules and still gets 1.
  const moduleSize = Math.floor(qrBox.size / outer);
  return {
    moduleSize,
    left: Math.floor(qrBox.centreX - (moduleSize * outer) / 2) + quietModules * moduleSize,
    top: Math.floor(qrBox.centreY - (moduleSize * outer) / 2) + quietModules * moduleSize,
  };
}

function drawQrCard(context: CanvasRenderingContext2D, link: string) {
  context.fillStyle = '#fff';
  context.beginPath();
  context.roundRect(722, 1008, 286, 286, 18);
  context.fill();

  // border is 0 because placeQrCode leaves the margin itself.
  const { data, size } = encode([...new TextEncoder().encode(link)], { ecc: 'M', border: 0 });
  const { moduleSize, left, top } = placeQrCode(size);
  context.fillStyle = '#000';
  for (const [row, modules] of data.entries()) {
    for (const [column, isDark] of modules.entries()) {
      if (isDark) {
        context.fillRect(left + column * moduleSize, top + row * moduleSize, moduleSize, moduleSize);
      }
    }
  }

  context.lineCap = 'round';
  // One corner bracket, drawn around the card's centre in four directions, 90 degrees apart.
  // restore undoes each turn, so they don't add up.
  for (let quarter = 0; quarter < 4; quarter += 1) {
    context.save();
    context.translate(qrBox.centreX, qrBox.centreY);
    context.rotate((quarter * Math.PI) / 2);
    stroke(context, new Path2D('M-103 -147H-127Q-147 -147 -147 -127V-103'), deepGold, 12);
    context.restore();
  }
}
