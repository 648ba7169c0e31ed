import type { Files } from './files.ts';

/** One run through everything that files can do. Both kinds of files must give the same results. */
export async function walkThroughFiles(files: Files): Promise<Record<string, unknown>> {
  const text = async (path: string) => (await files.read(path))?.text();
  const names = async (folder: string) =>
    (await files.list(folder)).map(({ kind, name }) => `${kind} ${name}`);
  const failure = (work: Promise<unknown>) =>
    work.then(
      () => 'none',
      (error: Error) => error.name,
    );

  await files.write('walk/a.txt', 'first');
  // An album may give less than it has told.
  await files.write('walk/a.txt', Object.defineProperty(new Blob(['second']), 'size', { value: 100 }));
  const replaced = await text('walk/a.txt');

  const writer = await files.writer('walk/deep/b.txt');
  await writer.write('one ');
  const beforeClosing = [await text('walk/deep/b.txt'), await names('walk/deep')];
  await writer.write(new Blob(['two']));
  await writer.close();

  const givenUp = await files.writer('walk/a.txt');
  await givenUp.write('never seen');
  await givenUp.abort();
  await failure(files.write('walk/a.txt', 'never seen', AbortSignal.abort()));

  const written = [await text('walk/a.txt'), await text('walk/deep/b.txt'), await names('walk')];

  await files.move('walk/deep/b.txt', 'walk/a.txt');
  await files.move('walk/a.txt', 'walk/a.txt');
  const moved = [await text('walk/a.txt'), await text('walk/deep/b.txt'), await files.size('walk/a.txt')];

  const temporary = files.temporary('txt');
  await files.write(temporary, 'in use');
  await files.write('temporary/earlier-run/1.txt', 'forgotten');
  await files.sweepTemporary();
  const swept = [await text(temporary), await text('temporary/earlier-run/1.txt')];
  await files.clearTemporary();
  const cleared = [await text(temporary), await text('walk/a.txt')];

  const refused = [
    await failure(files.write('walk/../secret', 'x')),
    await failure(files.read('/walk/a.txt')),
    await failure(files.move('walk/nothing', 'walk/c.txt')),
  ];

  const unfinished = await files.writer('busy/unfinished.txt');
  await files.write('busy/deep/d.txt', 'goes at once');
  await files.write('busy/other.txt', 'takes its place');
  await files.move('busy/other.txt', 'busy/unfinished.txt');
  const busy = [await text('busy/unfinished.txt')];
  await files.remove('busy').catch(() => {});
  busy.push(await text('busy/deep/d.txt'));
  await unfinished.abort();

  await files.remove('walk');
  await files.remove('walk');
  const removed = [await text('walk/a.txt'), await names('walk')];

  return { replaced, beforeClosing, written, moved, swept, cleared, refused, busy, removed };
}

export const expectedWalk = {
  replaced: 'second',
  beforeClosing: [undefined, []],
  written: ['second', 'one two', ['file a.txt', 'folder deep']],
  moved: ['one two', undefined, 7],
  swept: ['in use', undefined],
  cleared: [undefined, 'one two'],
  refused: ['TypeError', 'TypeError', 'NotFoundError'],
  busy: ['takes its place', undefined],
  removed: [undefined, []],
};
