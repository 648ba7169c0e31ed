import { expect, test, vi } from 'vitest';
import { ApiConnectionException, ApiException } from '#api/client/errors.ts';
import { WorkerOnboardingModel } from '#api/worker-onboarding-models.ts';
import { WorkerProfileModel } from '#api/worker-profile-models.ts';
import { workerProfileProvider, workerProfileRepositoryProvider } from '#features/profile/providers.ts';
import { memoryFiles } from '#platform/files/index.ts';
import { Container, override } from '#runtime/providers/index.ts';
import { FilePaperStore } from '../data/file-paper-store.ts';
import { paperStoreProvider } from '../domain/kept-papers.ts';
import { paperUploadsProvider } from './paper-uploads.ts';

test('photos from an earlier start go up unless the backend has that paper, and a refused one goes', async () => {
  const files = memoryFiles();
  const papers = new FilePaperStore(files, 'https://api.test', 'a1');
  for (const typeCode of ['ARRIVED', 'BLURRED', 'SELFIE']) {
    const path = files.temporary('jpg');
    await files.write(path, 'a photo');
    await papers.save(typeCode, path);
  }
  const documents = [{ id: '1', documentType: 'ARRIVED' }];
  const onboarding = WorkerOnboardingModel.fromJson({ certification: { documents } });
  const refusal = new ApiException(422, { code: 'BLURRED', message: '照片不清晰' } as never);
  const uploadCertificationDocument = vi.fn().mockRejectedValueOnce(refusal);
  const repository = {
    getProfile: async () => WorkerProfileModel.fromJson({ applicationStatus: 'DRAFT' }),
    getOnboarding: async () => onboarding,
    uploadCertificationDocument,
  };
  const container = new Container([
    override(workerProfileRepositoryProvider, repository as never),
    override(paperStoreProvider, papers),
  ]);
  container.listen(workerProfileProvider, () => {});
  container.listen(paperUploadsProvider, () => {});
  const uploads = container.notifier(paperUploadsProvider);
  const kept = async () => [...(await papers.readAll()).keys()];

  await expect(uploads.sendWaiting()).rejects.toBe(refusal);
  expect(await kept()).toEqual(['SELFIE']);
  uploadCertificationDocument.mockRejectedValue(new ApiConnectionException());
  await uploads.sendWaiting();
  expect(await kept()).toEqual(['SELFIE']);
  uploadCertificationDocument.mockResolvedValue(onboarding);
  await uploads.sendWaiting();
  expect(await kept()).toEqual([]);
  expect(uploadCertificationDocument.mock.calls.map(([typeCode]) => typeCode)).not.toContain('ARRIVED');
  container.dispose();
});
