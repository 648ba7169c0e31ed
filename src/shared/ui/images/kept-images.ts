import { readUrl } from '#core/network/read-url.ts';

const cacheName = 'images';
const mostImages = 600;
const imagesLeftAfterClearing = 450;

/**
 * Whether the picture at this address can be fetched and kept. The page may fetch from its own origin alone; other
 * addresses are shown as they are, and the browser keeps those pictures by address.
 */
export function canKeepImage(url: string): boolean {
  return 'caches' in globalThis && readUrl(url, location.href)?.origin === location.origin;
}

/** The picture that is kept under the key; fetched from the address if there is none yet. */
export async function loadKeptImage(url: string, cacheKey: string, signal: AbortSignal): Promise<Blob> {
  const cache = await caches.open(cacheName);
  const place = placeOf(cacheKey);
  const kept = await cache.match(place);
  if (kept) return kept.blob();

  const response = await fetch(url, { cache: 'no-store', credentials: 'omit', signal });
  if (!response.ok) throw new Error(`The picture was answered with ${response.status}`);
  const picture = await response.blob();
  // Without room on the device the picture is shown all the same.
  void keep(cache, place, picture).catch(() => undefined);
  return picture;
}

/** What was kept turned out to be no picture, such as the page of a network that asks to sign in. */
export async function forgetKeptImage(cacheKey: string): Promise<void> {
  const cache = await caches.open(cacheName);
  await cache.delete(placeOf(cacheKey));
}

function placeOf(cacheKey: string) {
  return `/kept-images/${encodeURIComponent(cacheKey)}`;
}

async function keep(cache: Cache, place: string, picture: Blob) {
  await cache.put(place, new Response(picture));
  const places = await cache.keys();
  if (places.length <= mostImages) return;
  const oldest = places.slice(0, places.length - imagesLeftAfterClearing);
  await Promise.all(oldest.map((old) => cache.delete(old)));
}

/** Removes all of them: papers of the person who signs out may be among them. */
export async function forgetKeptImages(): Promise<void> {
  await caches.delete(cacheName);
}
