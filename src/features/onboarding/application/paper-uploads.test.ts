/*
 * Runs the paper uploads against a real store on files in memory, with only the repository mocked.
 * The tests put photos into the store, let start() build a container as a launch of the app would,
 * and compare what was sent with what is still kept. The files and the store are shared and
 * outlive a container, which makes a restart possible but also means that a test has to leave the
 * store empty for the next one. getOnboarding isn't reset in between, so a test sets its answer
 * before it starts.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { ApiConnectionException, ApiException } from '#api/client/errors.ts';
import { workerProfileRepositoryProvider } from '#api/endpoints.ts';
import { WorkerOnboardingModel } from '#api/worker-onboarding-models.ts';
import { WorkerProfileModel } from '#api/worker-profile-models.ts';
import { workerProfileProvider } from '#features/profile/providers.ts';
import { memoryFiles } from '#platform/files/index.ts';
import { pendingAnswer } from '#runtime/async/testing/pending-answer.ts';
import { Container, override } from '#runtime/providers/index.ts';
import { PaperStore, paperStoreProvider } from '../data/paper-store.ts';
import { paperUploadsProvider } from './paper-uploads.ts';

const files = memoryFiles();
const papers = new PaperStore(files, 'https://api.test', 'a1');
/**
 * Asks the store and not the notifier's state, so it tells what a later start would find.
 */
const kept = async () => [...(await papers.readAll()).keys()];
async function takePhoto() {
  const path = files.temporary('jpg');
  await files.write(path, 'a photo');
  return path;
}

/**
 * Without arguments, this is a backend that has no papers yet.
 */
const onboardingWith = (...types: readonly string[]) =>
  WorkerOnboardingModel.fromJson({
    certification: { documents: types.map((documentType) => ({ id: documentType, documentType })) },
  });
const getOnboarding = vi.fn();
const uploadCertificationDocument = vi.fn();

let container: Container;
function start() {
  const repository = {
    getProfile: async () => WorkerProfileModel.fromJson({ applicationStatus: 'DRAFT' }),
    getOnboarding,
    uploadCertificationDocument,
  };
  container = new Container([
    override(workerProfileRepositoryProvider, repository as never),
    override(paperStoreProvider, papers),
  ]);
  // Both stay listened to, as sendWaiting reads the profile and its own state again before each
  // photo.
  container.listen(workerProfileProvider, () => {});
  container.listen(paperUploadsProvider, () => {});
  return container.notifier(paperUploadsProvider);
}
afterEach(() => {
  container.dispose();
  uploadCertificationDocument.mockReset();
});

test('photos from an earlier start go up unless the backend has that paper, and a refused one goes', async () => {
  for (const typeCode of ['ARRIVED', 'BLURRED', 'SELFIE']) await papers.save(typeCode, await takePhoto());
  const onboarding = onboardingWith('ARRIVED');
  getOnboarding.mockResolvedValue(onboarding);
  const refusal = new ApiException(422, { code: 'BLURRED', message: '照片不清晰' } as never);
  // This hits whichever upload comes first. ARRIVED is dropped without one, so it is BLURRED,
  // provided the store lists it before SELFIE.
  uploadCertificationDocument.mockRejectedValueOnce(refusal);
  const uploads = start();

  await expect(uploads.sendWaiting()).rejects.toBe(refusal);
  expect(await kept()).toEqual(['SELFIE']);
  uploadCertificationDocument.mockRejectedValue(new ApiConnectionException());
  // A lost connection ends the round without an error, unlike the refusal above, and the photo
  // stays.
  await uploads.sendWaiting();
  expect(await kept()).toEqual(['SELFIE']);
  uploadCertificationDocument.mockResolvedValue(onboarding);
  await uploads.sendWaiting();
  expect(await kept()).toEqual([]);
  expect(uploadCertificationDocument.mock.calls.map(([typeCode]) => typeCode)).not.toContain('ARRIVED');
});

test('what waits for the network follows a photo that is just going up when it returns', async () => {
  await papers.save('ID_CARD_FRONT', await takePhoto());
  getOnboarding.mockResolvedValue(onboardingWith());
  const first = pendingAnswer<WorkerOnboardingModel>();
  uploadCertificationDocument
    .mockReturnValueOnce(first.promise)
    .mockResolvedValue(onboardingWith('SELFIE', 'ID_CARD_FRONT'));
  const uploads = start();
  // add copies the map in the state, so the stored ID_CARD_FRONT has to be in there before.
  await container.outcome(paperUploadsProvider);
  const path = await takePhoto();
  const adding = uploads.add('SELFIE', { path, file: new File([], 'me.jpg') });
  await vi.waitFor(() => expect(uploadCertificationDocument).toHaveBeenCalledOnce());
  const waiting = uploads.sendWaiting();
  // Gives sendWaiting time to get past its refresh of the profile and wait for the upload that is
  // still open.
  await new Promise((resolve) => setTimeout(resolve, 20));
  first.resolve(onboardingWith('SELFIE'));
  await Promise.all([adding, waiting]);
  expect(uploadCertificationDocument.mock.calls.map(([typeCode]) => typeCode)).toEqual([
    'SELFIE',
    'ID_CARD_FRONT',
  ]);
  expect(await kept()).toEqual([]);
});

test('a better photo that was taken while the first one went up goes up, too, also after a restart', async () => {
  await papers.save('SELFIE', await takePhoto());
  getOnboarding.mockResolvedValue(onboardingWith());
  const first = pendingAnswer<WorkerOnboardingModel>();
  uploadCertificationDocument
    .mockReturnValueOnce(first.promise)
    .mockRejectedValue(new ApiConnectionException());
  const uploads = start();
  const sending = uploads.sendWaiting();
  await vi.waitFor(() => expect(uploadCertificationDocument).toHaveBeenCalledOnce());
  const path = await takePhoto();
  // The first upload is still open, so this one may fail; what counts is that the better photo is
  // already stored.
  await uploads.add('SELFIE', { path, file: new File([], 'better.jpg') }).catch(() => undefined);
  const onboarding = onboardingWith('SELFIE');
  // From here on the backend lists SELFIE. Only isRetaken keeps the better photo from being
  // dropped as one that has arrived.
  getOnboarding.mockResolvedValue(onboarding);
  first.resolve(onboarding);
  await sending;
  // The first upload's success doesn't remove it, because the paper in the state is no longer the
  // one that was sent.
  expect(await kept()).toEqual(['SELFIE']);

  // Only the files survive this, so the mark that the photo was retaken has to come back from the
  // store.
  container.dispose();
  // The reset also clears the earlier calls, so the count below is that of the second start alone.
  uploadCertificationDocument.mockReset().mockResolvedValue(onboarding);
  await start().sendWaiting();
  expect(uploadCertificationDocument).toHaveBeenCalledOnce();
  expect(await kept()).toEqual([]);
});
