import { useEffect, useEffectEvent, useState } from 'react';
import { identityOf } from '#runtime/providers/index.ts';
import { canKeepImage, forgetKeptImage, loadKeptImage } from './kept-images.ts';

/** An address whose picture stays on the device under a key of its own, for addresses that change. */
export interface KeptImage {
  readonly url: string;
  readonly cacheKey?: string | undefined;
}

/** Where a picture comes from: an address, or a file or bytes that are already here. */
export type ImageSource = string | KeptImage | Blob | Uint8Array;

/** The same for the same picture, to key it in a list. */
export function imageKey(source: ImageSource): string {
  const { url, cacheKey, data } = partsOf(source);
  return data ? identityOf(data) : (cacheKey ?? `${url}`);
}

/**
 * The address under which an `<img>` shows the source; `undefined` while the picture is on its way. It is given
 * back to the browser when the component goes.
 */
export function useImageAddress(source: ImageSource, onFailed: () => void): string | undefined {
  const { url, cacheKey, data } = partsOf(source);
  const keeps = url !== undefined && cacheKey !== undefined && canKeepImage(url);
  const [objectUrl, setObjectUrl] = useState<string>();
  const tellFailure = useEffectEvent(onFailed);

  useEffect(() => {
    if (!data && !keeps) return;
    const leaving = new AbortController();
    let address: string | undefined;
    const show = (blob: Blob) => {
      if (leaving.signal.aborted) return;
      address = URL.createObjectURL(blob);
      setObjectUrl(address);
    };
    if (data) show(blobOf(data));
    else if (keeps) {
      loadKeptImage(url, cacheKey, leaving.signal).then(show, () => {
        if (!leaving.signal.aborted) tellFailure();
      });
    }
    return () => {
      leaving.abort();
      if (address) URL.revokeObjectURL(address);
    };
  }, [url, cacheKey, keeps, data]);

  return data || keeps ? objectUrl : url;
}

/** The next try fetches the picture again: this one can't be read. */
export function forgetImage(source: ImageSource): void {
  const { url, cacheKey } = partsOf(source);
  if (url && cacheKey && canKeepImage(url)) void forgetKeptImage(cacheKey);
}

function partsOf(source: ImageSource): Partial<KeptImage> & { data?: Blob | Uint8Array } {
  if (typeof source === 'string') return { url: source };
  return source instanceof Blob || source instanceof Uint8Array ? { data: source } : source;
}

function blobOf(data: Blob | Uint8Array): Blob {
  return data instanceof Blob ? data : new Blob([data as Uint8Array<ArrayBuffer>]);
}
