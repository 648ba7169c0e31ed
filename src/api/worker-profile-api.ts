import { uploadFileFromPath } from '#core/media/upload-file.ts';
import { compressedImageMultipartFile } from '#core/media/upload-image-preprocessor.ts';
import {
  ApiConnectionException,
  isUnanswered,
  maxVideoUploadBytes,
  VideoUploadTooLargeException,
} from './client/errors.ts';
import type { UploadFilePart } from './client/multipart-form.ts';
import {
  type AccessToken,
  type CallFailure,
  Endpoint,
  nothing,
  type Path,
  path,
  shortTimeoutMs,
  videoTimeoutMs,
} from './endpoint.ts';
import { dropped, type JsonReader, kind, property } from './json/index.ts';
import { largeVideoBytes } from './large-video.ts';
import { ResumableVideoUpload, type VideoUploadOptions } from './uploads/resumable-video-upload.ts';
import {
  WorkerCommitmentVideoModel,
  WorkerOnboardingModel,
  WorkerReceivingDetailsModel,
} from './worker-onboarding-models.ts';
import { WorkerGalleryImageModel, WorkerGalleryModel, WorkerProfileModel } from './worker-profile-models.ts';

const recorded = dropped(
  property(
    'recorded',
    kind<true>(
      'true',
      (json) => json === true,
      (json) => json,
    ),
  ),
);

/** The signed-in technician's own profile, and the way from the application to the first order. */
export class WorkerProfileApi extends Endpoint {
  protected override readonly timeoutMs = shortTimeoutMs;

  getProfile(accessToken: AccessToken) {
    return this.call('GET', path`/worker/profile`, WorkerProfileModel, { accessToken });
  }

  getOnboarding(accessToken: AccessToken) {
    const onboarding = path`/worker/profile/onboarding/receiving-channels`;
    return this.call('GET', onboarding, WorkerOnboardingModel, { accessToken });
  }

  saveDraft(accessToken: AccessToken, application: object) {
    return this.call('PATCH', path`/worker/profile/application-draft`, WorkerProfileModel, {
      accessToken,
      body: application,
    });
  }

  submit(accessToken: AccessToken, application: object) {
    return this.call('POST', path`/worker/profile/application-submit`, WorkerProfileModel, {
      accessToken,
      body: application,
    });
  }

  getReceivingDetails(accessToken: AccessToken) {
    return this.call('GET', path`/worker/profile/receiving-details`, WorkerReceivingDetailsModel, {
      accessToken,
    });
  }

  saveReceivingDetails(accessToken: AccessToken, details: object) {
    return this.call('PATCH', path`/worker/profile/receiving-details`, WorkerOnboardingModel, {
      accessToken,
      body: details,
    });
  }

  saveReceivingDraft(accessToken: AccessToken, details: object) {
    return this.call('PATCH', path`/worker/profile/receiving-draft`, WorkerOnboardingModel, {
      accessToken,
      body: details,
    });
  }

  /** Applies for the merchant's confirmation with WeChat, or asks for its state. */
  syncWechatConfirmation(accessToken: AccessToken, apply: boolean) {
    const step = apply ? 'apply' : 'refresh';
    return this.call(
      'POST',
      path`/worker/profile/receiving-account/wechat-confirmation/${step}`,
      WorkerOnboardingModel,
      { accessToken },
    );
  }

  syncAlipayConfirmation(accessToken: AccessToken) {
    return this.call('PATCH', path`/worker/profile/receiving-account/alipay/sync`, WorkerOnboardingModel, {
      accessToken,
      body: { legalPersonIsBeneficiary: false },
    });
  }

  /** The document goes as it is: a reviewer must be able to read it. */
  async uploadCertificationDocument(accessToken: AccessToken, typeCode: string, filePath: string) {
    return this.#upload(
      accessToken,
      path`/worker/profile/certification-documents/${typeCode}`,
      WorkerOnboardingModel,
      await uploadFileFromPath('file', filePath),
      '上传超时，请稍后重试',
    );
  }

  deleteCertificationDocument(accessToken: AccessToken, documentId: string) {
    return this.call(
      'DELETE',
      path`/worker/profile/certification-documents/${documentId}`,
      WorkerOnboardingModel,
      { accessToken },
    );
  }

  downloadCertificationDocument(accessToken: AccessToken, documentId: string) {
    return this.#picture(accessToken, path`/worker/profile/certification-documents/${documentId}/content`);
  }

  getCommitmentVideo(accessToken: AccessToken) {
    return this.call('GET', path`/worker/profile/commitment-video`, WorkerCommitmentVideoModel, {
      accessToken,
    });
  }

  /** Large ones go in parts, and tell how far they are. */
  async uploadCommitmentVideo(
    accessToken: AccessToken,
    durationSeconds: number,
    filePath: string,
    onProgress?: VideoUploadOptions['onProgress'],
  ) {
    const file = await uploadFileFromPath('file', filePath);
    if (file.content.size > maxVideoUploadBytes) throw new VideoUploadTooLargeException();
    if (file.content.size >= largeVideoBytes) {
      return this.#uploadInParts(accessToken, durationSeconds, file, onProgress);
    }
    return this.call('POST', path`/worker/profile/commitment-video`, WorkerCommitmentVideoModel, {
      accessToken,
      form: {
        fields: { durationSeconds: String(durationSeconds), consentAccepted: 'true' },
        // Not every phone records the same kind.
        files: [{ ...file, contentType: file.content.type || undefined }],
      },
      timeoutMs: videoTimeoutMs,
      failureTexts: { timeout: '视频上传超时，请检查网络后重试' },
    });
  }

  /** Reports what went wrong while the video was recorded. */
  reportCommitmentVideoDiagnostic(accessToken: AccessToken, report: object) {
    return this.call('POST', path`/worker/profile/commitment-video/diagnostics`, recorded, {
      accessToken,
      body: report,
      failureTexts: { answer: '诊断记录未确认' },
    });
  }

  getGallery(accessToken: AccessToken) {
    return this.call('GET', path`/worker/profile/gallery`, WorkerGalleryModel, { accessToken });
  }

  async uploadGalleryImage(accessToken: AccessToken, filePath: string) {
    return this.#upload(
      accessToken,
      path`/worker/profile/gallery`,
      WorkerGalleryImageModel,
      await compressedImageMultipartFile('file', filePath),
      '展示照片上传超时，请稍后重试',
    );
  }

  deleteGalleryImage(accessToken: AccessToken, imageId: string) {
    return this.call('DELETE', path`/worker/profile/gallery/${imageId}`, nothing, { accessToken });
  }

  /** Takes the ids of all images in their new order. */
  reorderGallery(accessToken: AccessToken, imageIds: readonly string[]) {
    return this.call('PATCH', path`/worker/profile/gallery/order`, WorkerGalleryModel, {
      accessToken,
      body: { imageIds },
    });
  }

  downloadGalleryImage(accessToken: AccessToken, imageId: string) {
    return this.#picture(accessToken, path`/worker/profile/gallery/${imageId}/content`);
  }

  /** The new picture waits for its review. */
  async uploadAvatarChange(accessToken: AccessToken, filePath: string) {
    return this.#upload(
      accessToken,
      path`/worker/profile/avatar-change`,
      nothing,
      await compressedImageMultipartFile('file', filePath),
      '头像上传超时，请稍后重试',
    );
  }

  /** So do new public details. */
  submitPublicProfileChange(accessToken: AccessToken, details: object) {
    return this.call('POST', path`/worker/profile/public-profile-change`, nothing, {
      accessToken,
      body: details,
    });
  }

  protected override translate(failure: CallFailure) {
    const { error, method, path } = failure;
    if (!isUnanswered(error)) return super.translate(failure);
    const address = this.address(path);
    console.info(`[corvane.network] Worker profile request failed: ${method} ${address}:`, error);
    return new ApiConnectionException(undefined, { cause: error, effect: error.effect });
  }

  #upload<Result>(
    accessToken: AccessToken,
    path: Path,
    result: JsonReader<Result, unknown>,
    file: UploadFilePart,
    timeout: string,
  ) {
    return this.call('POST', path, result, {
      accessToken,
      form: { files: [file] },
      failureTexts: { timeout },
    });
  }

  async #uploadInParts(
    accessToken: AccessToken,
    durationSeconds: number,
    { content, fileName }: UploadFilePart,
    onProgress: VideoUploadOptions['onProgress'],
  ) {
    const uploads = this.address(path`/worker/profile/commitment-video/uploads`);
    const video = await new ResumableVideoUpload(this.client, uploads, accessToken).send(
      durationSeconds,
      new File([content], fileName, { type: content.type }),
      { consentAccepted: true, onProgress },
    );
    return WorkerCommitmentVideoModel.fromJson(video);
  }

  #picture(accessToken: AccessToken, path: Path) {
    return this.callForBytes(path, 'image/*', {
      accessToken,
      failureTexts: { timeout: '图片加载超时，请稍后重试', format: '图片加载失败，请稍后重试' },
    });
  }
}
