// @vitest-environment happy-dom
import { act } from 'react';
import { beforeEach, expect, test, vi } from 'vitest';
import type { PickedMedia } from '#core/media/album.ts';
import { showPages } from '#runtime/navigation/testing/show-pages.tsx';
import { Container } from '#runtime/providers/index.ts';
import { Draft, nothingWritten, type TextWithPhotos } from '#shared/application/draft.ts';
import { useDraft } from '#shared/application/use-draft.ts';
import { useDraftPhotos } from './use-draft-photos.ts';

/** The pictures that were chosen: each is ready when the test says so. */
const chosen = vi.hoisted(() => [] as ((picture: PickedMedia) => void)[]);
vi.mock('./routes.ts', () => ({
  pickImages: (_navigator: unknown, _source: unknown, { onPicked }: { onPicked: () => void }) =>
    new Promise(() => chosen.push(onPicked)),
}));

const picture = (path: string) => ({ path, file: new File([], path) });
const pathsIn = (draft: Draft<TextWithPhotos>) => draft.content.photos.map(({ path }) => path);

function Form({ draft }: { draft: Draft<TextWithPhotos> }) {
  const form = useDraft(draft, () => {});
  const photos = useDraftPhotos(form, { maximum: 2, maximumSide: 100, quality: 80 });
  return <button type="button" onClick={photos.pick} />;
}

let draft: Draft<TextWithPhotos>;
beforeEach(() => {
  chosen.length = 0;
  draft = new Draft<TextWithPhotos>({ kind: 'arrival', about: '' }).open(nothingWritten);
});

/** Somebody chooses pictures and leaves the page before they are ready. */
async function chooseAndLeave() {
  const page = await showPages(new Container(), <Form draft={draft} />);
  await act(async () => document.querySelector('button')?.click());
  act(() => page.unmount());
}

test('pictures that are ready late are added to what the form says by then, as many as it takes', async () => {
  for (let visit = 0; visit < 3; visit += 1) await chooseAndLeave();
  draft.change({ text: '门牌在楼后' });
  for (const [place, add] of chosen.entries()) add(picture(`${place}.jpg`));
  await new Promise((resolve) => setTimeout(resolve));
  expect(pathsIn(draft)).toEqual(['0.jpg', '1.jpg']);
  expect(draft.content.text).toBe('门牌在楼后');
});

test('they are too late for a form that was sent or given up, and for the next one', async () => {
  await chooseAndLeave();
  draft.end();
  draft.change({ text: '另一件事' });
  chosen[0]?.(picture('late.jpg'));
  await new Promise((resolve) => setTimeout(resolve));
  expect(pathsIn(draft)).toEqual([]);
});
