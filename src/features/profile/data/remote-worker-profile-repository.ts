import type { WorkerProfileApi } from '#api/worker-profile-api.ts';
import type { AuthorizedRunner } from '#core/session/authorized-access-token.ts';
import { workerProfileFrom } from '../domain/worker-profile.ts';
import type { WorkerApplicationInput } from '../domain/worker-profile-fields.ts';
import type { WorkerProfileRepository } from '../domain/worker-profile-repository.ts';

export class RemoteWorkerProfileRepository implements WorkerProfileRepository {
  private readonly api: WorkerProfileApi;
  private readonly authorized: AuthorizedRunner;

  constructor(api: WorkerProfileApi, authorized: AuthorizedRunner) {
    this.api = api;
    this.authorized = authorized;
  }

  async getProfile() {
    return workerProfileFrom(await this.authorized((token) => this.api.getProfile(token)));
  }

  getOnboarding() {
    return this.authorized((token) => this.api.getOnboarding(token));
  }

  async submit(application: WorkerApplicationInput) {
    return workerProfileFrom(await this.authorized((token) => this.api.submit(token, application)));
  }

  async saveDraft(application: WorkerApplicationInput) {
    return workerProfileFrom(await this.authorized((token) => this.api.saveDraft(token, application)));
  }

  uploadCertificationDocument(typeCode: string, path: string) {
    return this.authorized((token) => this.api.uploadCertificationDocument(token, typeCode, path));
  }

  deleteCertificationDocument(id: string) {
    return this.authorized((token) => this.api.deleteCertificationDocument(token, id));
  }

  downloadCertificationDocument(id: string) {
    return this.authorized((token) => this.api.downloadCertificationDocument(token, id));
  }

  getCommitmentVideo() {
    return this.authorized((token) => this.api.getCommitmentVideo(token));
  }

  uploadCommitmentVideo(path: string, durationSeconds: number) {
    return this.authorized((token) => this.api.uploadCommitmentVideo(token, durationSeconds, path));
  }

  getReceivingDetails() {
    return this.authorized((token) => this.api.getReceivingDetails(token));
  }

  saveReceivingDetails(details: object) {
    return this.authorized((token) => this.api.saveReceivingDetails(token, details));
  }

  saveReceivingDraft(draft: object) {
    return this.authorized((token) => this.api.saveReceivingDraft(token, draft));
  }

  syncWechatConfirmation(apply: boolean) {
    return this.authorized((token) => this.api.syncWechatConfirmation(token, apply));
  }

  syncAlipayConfirmation() {
    return this.authorized((token) => this.api.syncAlipayConfirmation(token));
  }

  async submitPublicProfileChange(change: object) {
    await this.authorized((token) => this.api.submitPublicProfileChange(token, change));
  }

  async uploadAvatarChange(path: string) {
    await this.authorized((token) => this.api.uploadAvatarChange(token, path));
  }

  getGallery() {
    return this.authorized((token) => this.api.getGallery(token));
  }

  async uploadGalleryImage(path: string) {
    await this.authorized((token) => this.api.uploadGalleryImage(token, path));
  }

  async deleteGalleryImage(id: string) {
    await this.authorized((token) => this.api.deleteGalleryImage(token, id));
  }

  async reorderGallery(ids: readonly string[]) {
    await this.authorized((token) => this.api.reorderGallery(token, ids));
  }

  downloadGalleryImage(id: string) {
    return this.authorized((token) => this.api.downloadGalleryImage(token, id));
  }
}
