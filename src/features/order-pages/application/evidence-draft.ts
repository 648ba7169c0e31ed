import { whileSignedIn } from '#core/session/while-signed-in.ts';
import { files } from '#platform/files/index.ts';
import { asyncProvider, family } from '#runtime/providers/index.ts';
import { EvidenceDrafts } from '../data/evidence-drafts.ts';

export const evidenceDraftsProvider = whileSignedIn(
  'evidenceDrafts',
  (accountId) => new EvidenceDrafts(files, accountId),
);

/** What the form about one incident begins with. */
export const evidenceDraftProvider = family((incidentId: string) =>
  asyncProvider('evidenceDraft', (ref) =>
    // A damaged one is none.
    ref
      .read(evidenceDraftsProvider)
      ?.read(incidentId)
      .catch(() => undefined),
  ),
);
