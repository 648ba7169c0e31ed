import type {
  WorkerCommitmentVideoModel,
  WorkerOnboardingModel,
  WorkerReceivingDetailsModel,
} from '#api/worker-onboarding-models.ts';
import type { WorkerGalleryModel } from '#api/worker-profile-models.ts';
import { port } from '#runtime/providers/index.ts';
import type { WorkerProfile } from './worker-profile.ts';
import type { WorkerApplicationInput } from './worker-profile-fields.ts';

/** How the technician's own side reaches the backend. Paths name files on this device. Every failure is thrown. */
export interface WorkerProfileRepository {
  getProfile(): Promise<WorkerProfile>;
  getOnboarding(): Promise<WorkerOnboardingModel>;
  submit(application: WorkerApplicationInput): Promise<WorkerProfile>;
  saveDraft(application: WorkerApplicationInput): Promise<WorkerProfile>;

  uploadCertificationDocument(typeCode: string, path: string): Promise<WorkerOnboardingModel>;
  deleteCertificationDocument(id: string): Promise<WorkerOnboardingModel>;
  /** The picture's bytes. */
  downloadCertificationDocument(id: string): Promise<Uint8Array>;

  getCommitmentVideo(): Promise<WorkerCommitmentVideoModel>;
  uploadCommitmentVideo(path: string, durationSeconds: number): Promise<WorkerCommitmentVideoModel>;

  getReceivingDetails(): Promise<WorkerReceivingDetailsModel>;
  saveReceivingDetails(details: object): Promise<WorkerOnboardingModel>;
  saveReceivingDraft(draft: object): Promise<WorkerOnboardingModel>;
  /** Applies for the merchant's confirmation, or asks how it stands. */
  syncWechatConfirmation(apply: boolean): Promise<WorkerOnboardingModel>;
  syncAlipayConfirmation(): Promise<WorkerOnboardingModel>;

  /** Both changes wait for their review. */
  submitPublicProfileChange(change: object): Promise<void>;
  uploadAvatarChange(path: string): Promise<void>;

  getGallery(): Promise<WorkerGalleryModel>;
  uploadGalleryImage(path: string): Promise<void>;
  deleteGalleryImage(id: string): Promise<void>;
  /** Takes the ids of all images in their new order. */
  reorderGallery(ids: readonly string[]): Promise<void>;
  /** The picture's bytes. */
  downloadGalleryImage(id: string): Promise<Uint8Array>;
}

export const workerProfileRepositoryProvider = port<WorkerProfileRepository>('WorkerProfileRepository');
