import { ApiConnectionException } from '#api/client/errors.ts';
import { ReadableError } from '../errors/readable-error.ts';

/** This run of the app can't get a piece of its code any more. Mostly a new version has taken the old one's place. */
export class RestartNeeded extends ReadableError {
  override readonly name = 'RestartNeeded';

  constructor(options?: ErrorOptions) {
    super('应用已更新，请重新打开后继续', options);
  }
}

/** The files that are there or on their way, by address. The page itself has loaded the first ones. */
const files = new Map<string, Promise<void>>();
for (const { src, href } of document.querySelectorAll<HTMLScriptElement & HTMLLinkElement>('script, link')) {
  files.set(src || href, Promise.resolve());
}

/** For so long nobody asks again for a file that the server doesn't have, however many pieces need it. */
const missingMs = 30_000;

/**
 * Loads code that isn't part of the start. In a build every `import()` comes here, with the files that it takes.
 *
 * Once an import has failed, Firefox and every Chromium before 156 fail it again until the page is closed. So all
 * files are there before the import begins, in as many tries as that takes.
 */
export async function loadPiece<Code>(
  importPiece: () => Promise<Code>,
  names: readonly string[],
  importer: string,
): Promise<Code> {
  await Promise.all(names.map((name) => loadFile(new URL(name, importer).href)));
  return importPiece().catch((cause) => {
    throw new RestartNeeded({ cause });
  });
}

function loadFile(url: string): Promise<void> {
  const known = files.get(url);
  if (known) return known;
  const loading = addLink(url);
  files.set(url, loading);
  const forget = () => files.delete(url);
  // A server may lack it only for a moment, while a new version is put there.
  loading.catch((error) => (error instanceof RestartNeeded ? setTimeout(forget, missingMs) : forget()));
  return loading;
}

/** Styles apply at once. A script waits for its import. */
async function addLink(url: string): Promise<void> {
  const isStyles = url.endsWith('.css');
  const link = document.createElement('link');
  Object.assign(link, isStyles ? { rel: 'stylesheet' } : { rel: 'preload', as: 'script' });
  link.crossOrigin = '';
  link.href = url;
  const loaded = new Promise((resolve, reject) => Object.assign(link, { onload: resolve, onerror: reject }));
  // Later styles overrule earlier ones, so a second try takes the place of the first one.
  const failed = document.querySelector(`link[href="${url}"]`);
  if (failed && !isStyles) takeFailure(url);
  if (failed) failed.replaceWith(link);
  else document.head.append(link);
  try {
    await loaded;
  } catch (cause) {
    // Only a request of our own tells why.
    const status = await fetch(url).then(
      (response) => response.status,
      () => undefined,
    );
    throw status === 404
      ? new RestartNeeded()
      : new ApiConnectionException(undefined, { cause, effect: 'none' });
  }
}

/**
 * Browsers keep what became of a link for the next script with this address, which must not be the import. So it gets
 * one that has left the page before it could run. Just before the next try: Firefox would keep an earlier one's failure.
 */
function takeFailure(url: string) {
  const script = document.createElement('script');
  script.crossOrigin = '';
  script.src = url;
  document.head.append(script);
  new Document().append(script);
}
