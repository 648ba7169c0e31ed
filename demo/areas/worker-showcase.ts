/*
 * Takes in avatars, public details and gallery photos from technicians, holds them as pending and
 * shows them to customers once approved. Each submission marks its part PENDING and then schedules
 * review, which settles what the account has pending, whether the timer or an action calls it.
 * Photos live in galleries here, while details and the avatar are stored through change from the
 * workerProfiles area. Approval also copies name and avatar to the account, and detailsOf puts
 * together the approved result.
 */
import { randomUUID } from 'node:crypto';
import type { Context } from 'hono';
import type { WireOf } from '#api/json/index.ts';
import type { WorkerGalleryImageModel, WorkerGalleryModel } from '#api/worker-profile-models.ts';
import type { Area } from '../area.ts';
import { Refusal, succeed } from '../envelope.ts';
import { type Technician, technicians } from '../world/technicians.ts';
import { sessions } from './sessions.ts';
import { timetable } from './timetable.ts';
import { workerProfiles } from './worker-profiles.ts';

type Photo = WireOf<typeof WorkerGalleryImageModel>;

const maximumImages = 9;
const reviewTakesMs = 10_000;

/** What technicians tell customers about themselves: details, a face and photos, each after a review. */
export const workerShowcase = {
  name: 'workerShowcase',
  open({ api, site, use }) {
    const { accountOf, accountNamed } = use(sessions);
    const { byItself } = use(timetable);
    const { applicantOf, change } = use(workerProfiles);
    const files = new Map<string, File>();
    const galleries = new Map<string, readonly Photo[]>(
      technicians.map((technician) => [technician.accountId, earlierPhotos(technician)]),
    );

    const galleryOf = (accountId: string) => galleries.get(accountId) ?? [];
    // Numbers the photos by their place in the list, so callers just pass the order they want:
    // removing the middle one of three turns 0 and 2 into 0 and 1.
    const show = (accountId: string, photos: readonly Photo[]) =>
      galleries.set(
        accountId,
        photos.map((photo, sortOrder) => ({ ...photo, sortOrder })),
      );
    const answerGallery = (c: Context) =>
      succeed(c, { maximumImages, items: galleryOf(accountOf(c).id) } satisfies WireOf<
        typeof WorkerGalleryModel
      >);
    // Stores the file and hands back its id; linking it to a gallery or an avatar is up to the
    // caller. A missing file or a plain text field is refused before anything is stored.
    const uploaded = async (c: Context) => {
      const { file } = await c.req.parseBody();
      if (!(file instanceof File)) throw new Refusal(422, 'IMAGE_REQUIRED', '请选择图片');
      const id = randomUUID();
      files.set(id, file);
      return id;
    };
    const answerFile = async (c: Context) => {
      const file = files.get(c.req.param('id') ?? '');
      if (!file) throw new Refusal(404, 'NOT_FOUND', '图片不存在');
      return c.body(await file.arrayBuffer(), 200, { 'Content-Type': file.type });
    };
    const addressOf = (id: string) => `/demo/media/showcase/${id}`;
    site.get(addressOf(':id'), answerFile);

    /** The platform's verdict on all that somebody has handed in. */
    const review = (accountId: string, rejectionReason?: string) => {
      const verdict = rejectionReason
        ? { status: 'REJECTED', rejectionReason }
        : { status: 'APPROVED', rejectionReason: null };
      // Settles whatever is pending, not one submission: with photos sent at 0 and 6 seconds, the
      // review at 10 approves both and the one at 16 finds nothing left to do. Photos judged
      // before keep their verdict, and a rejected one gets no imageUrl.
      show(
        accountId,
        galleryOf(accountId).map((photo) =>
          photo.status === 'PENDING'
            ? { ...photo, ...verdict, imageUrl: rejectionReason ? undefined : addressOf(photo.id) }
            : photo,
        ),
      );
      const { profile } = applicantOf({ id: accountId });
      const account = accountNamed(accountId);
      const { publicProfileReview, avatarReview } = profile;
      // The verdict replaces the review record whole, so the proposed details vanish from it; on
      // approval the same call spreads them into the profile.
      if (publicProfileReview?.status === 'PENDING') {
        const details = rejectionReason ? {} : (publicProfileReview.proposedDetails as object);
        change(accountId, { ...details, publicProfileReview: verdict });
      }
      const face = faces.get(accountId);
      if (avatarReview?.status === 'PENDING' && face) {
        change(accountId, { ...(!rejectionReason && { avatarUrl: face }), avatarReview: verdict });
      }
      // Read again because the changes above replace the record that profile came from.
      const { displayName, avatarUrl } = applicantOf({ id: accountId }).profile;
      if (account && !rejectionReason) {
        account.name = displayName ?? account.name;
        account.avatarUrl = avatarUrl ?? undefined;
      }
    };
    const awaitReview = (accountId: string) => byItself(reviewTakesMs, () => review(accountId));

    /** Proposed ones, by account. */
    const faces = new Map<string, string>();
    api.post('/worker/profile/avatar-change', async (c) => {
      const { id } = accountOf(c);
      // The upload is awaited first: if it is refused, neither the pending state nor the timer
      // comes about.
      faces.set(id, addressOf(await uploaded(c)));
      change(id, { avatarReview: { status: 'PENDING' } });
      awaitReview(id);
      return succeed(c, {});
    });
    api.post('/worker/profile/public-profile-change', async (c) => {
      const { id } = accountOf(c);
      change(id, { publicProfileReview: { status: 'PENDING', proposedDetails: await c.req.json() } });
      awaitReview(id);
      return succeed(c, {});
    });

    api.get('/worker/profile/gallery', answerGallery);
    api.post('/worker/profile/gallery', async (c) => {
      const account = accountOf(c);
      const photos = galleryOf(account.id);
      // Rejected photos take up no place, so nine photos with one rejected leave room for another.
      if (photos.filter(({ status }) => status !== 'REJECTED').length >= maximumImages) {
        throw new Refusal(409, 'GALLERY_FULL', `最多上传 ${maximumImages} 张`);
      }
      const photo = { id: await uploaded(c), status: 'PENDING', sortOrder: photos.length } satisfies Photo;
      // Fetches the gallery again, since it may have changed while the upload was awaited;
      // appending to photos would undo that.
      show(account.id, [...galleryOf(account.id), photo]);
      awaitReview(account.id);
      return succeed(c, photo);
    });
    api.patch('/worker/profile/gallery/order', async (c) => {
      const { id } = accountOf(c);
      const { imageIds } = (await c.req.json()) as { imageIds: readonly string[] };
      const photos = galleryOf(id);
      // Ids that match no photo drop out, and the length then shows the mismatch: a and c sent for
      // a gallery of a, b and c give two of three and are refused.
      const sorted = imageIds.flatMap((imageId) => photos.find((photo) => photo.id === imageId) ?? []);
      if (sorted.length !== photos.length)
        throw new Refusal(409, 'GALLERY_CHANGED', '照片有变动，请刷新后重试');
      show(id, sorted);
      return answerGallery(c);
    });
    // Reaches an upload by its id while it is still pending and has no imageUrl.
    api.get('/worker/profile/gallery/:id/content', answerFile);
    api.delete('/worker/profile/gallery/:id', (c) => {
      const { id } = accountOf(c);
      const others = galleryOf(id).filter((photo) => photo.id !== c.req.param('id'));
      if (others.length === galleryOf(id).length) throw new Refusal(404, 'NOT_FOUND', '照片不存在');
      show(id, others);
      return succeed(c, {});
    });

    return {
      /** What customers see. */
      detailsOf: (technician: Technician) => {
        const { profile } = applicantOf({ id: technician.accountId });
        return {
          displayName: profile.displayName ?? technician.name,
          avatarUrl: profile.avatarUrl,
          yearsExperience: profile.yearsExperience,
          introduction: profile.introduction,
          heightCm: profile.heightCm,
          weightKg: profile.weightKg,
          galleryImages: galleryOf(technician.accountId).flatMap(({ id, imageUrl, status }) =>
            imageUrl && status === 'APPROVED' ? { id, imageUrl } : [],
          ),
        };
      },
      actions: {
        approve: (accountId: string) => review(accountId),
        // A missing reason means approval to review, so the default is what makes a bare reject
        // reject.
        reject: (accountId: string, reason = '照片不清晰，请重新上传') => review(accountId, reason),
      },
    };
  },
} satisfies Area;

const scenes =
  'certificate warm-stones herbs fresh-towels new-oil packed-bag studying cup-of-tea foot-bath candlelight'.split(
    ' ',
  );

/** The portrait, and up to three pictures from work. */
function earlierPhotos({ workerNo, portraitUrl }: Technician): readonly Photo[] {
  // With 7 after the first two characters, 7 % 4 gives three pictures, at 7, 10 % 10 = 0 and 13 %
  // 10 = 3: cup-of-tea, certificate and fresh-towels. Steps of 3 through ten scenes don't repeat
  // within so few.
  const seed = Number(workerNo.slice(2));
  const fromWork = Array.from(
    { length: seed % 4 },
    (_, index) => `/demo/media/posts/${scenes[(seed + index * 3) % scenes.length]}.webp`,
  );
  // Without a portrait the list is empty, and the pictures from work are left out too.
  return (portraitUrl ? [portraitUrl, ...fromWork] : []).map((imageUrl, sortOrder) => ({
    id: `${workerNo}-${sortOrder}`,
    imageUrl,
    status: 'APPROVED',
    sortOrder,
  }));
}
