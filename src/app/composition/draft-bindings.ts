import { signOutStepsProvider } from '#core/session/sign-out.ts';
import { type Binding, fill, fillWith } from '#runtime/providers/index.ts';
import { clearDrafts, type DraftKind, draftsProvider } from '#shared/application/drafts.ts';
import { unsentProvider } from '#shared/application/feature-slots.ts';

const isText = (kind: DraftKind) => kind === 'chat' || kind === 'post';

const unsentDrafts = (name: string, isMeant: (kind: DraftKind) => boolean) =>
  fillWith(unsentProvider, (ref) => ({
    name,
    isThere: async () => ((await ref.read(draftsProvider)?.begun()) ?? []).some(isMeant),
  }));

/** What somebody has begun to fill in or to write goes with a sign-out, which names it before. */
export const draftBindings: readonly Binding[] = [
  unsentDrafts('没填完的表单', (kind) => !isText(kind)),
  unsentDrafts('没写完的草稿', isText),
  fill(signOutStepsProvider, { clearAccount: clearDrafts }),
];
