import type { ApiClient } from './client/api-client.ts';
import {
  type AccessToken,
  Endpoint,
  letterTimeoutMs,
  nothing,
  type PageRequest,
  type Path,
  path,
  shortTimeoutMs,
} from './endpoint.ts';
import { compressedImageFiles } from './image-files.ts';
import { integer, type JsonReader, property } from './json/index.ts';
import {
  PortalAnnouncementModel,
  PortalFeedbackModel,
  PortalNotificationModel,
  PortalReportModel,
  portalPageOf,
} from './portal-models.ts';

/** In which role a person speaks with the platform. */
export type PortalAudience = 'customer' | 'worker';

type StatusPageRequest = PageRequest & { readonly statusGroup?: string };

interface ReportDraft {
  /** `POST`, `COMMENT`, `REVIEW`, `WORKER` or `CUSTOMER`. */
  readonly targetType: string;
  readonly targetId?: string;
  readonly category: string;
  readonly description: string;
  readonly filePaths: readonly string[];
}

/** The platform's notices, and what people have to say to the platform. */
export class PortalApi extends Endpoint {
  protected override readonly timeoutMs = shortTimeoutMs;
  readonly #audience: PortalAudience;

  constructor(client: ApiClient, apiBase: string, audience: PortalAudience) {
    super(client, apiBase);
    this.#audience = audience;
  }

  unreadNotificationCount(accessToken: AccessToken) {
    const unread = path`/${this.#audience}/notifications/unread-count`;
    return this.call('GET', unread, property('count', integer), { accessToken });
  }

  notifications(accessToken: AccessToken, query: PageRequest) {
    return this.#page(accessToken, path`/${this.#audience}/notifications`, PortalNotificationModel, query);
  }

  markNotificationRead(accessToken: AccessToken, id: string) {
    return this.call('POST', path`/${this.#audience}/notifications/${id}/read`, nothing, { accessToken });
  }

  markAllNotificationsRead(accessToken: AccessToken) {
    return this.call('POST', path`/${this.#audience}/notifications/read-all`, nothing, { accessToken });
  }

  announcements(accessToken: AccessToken, query: PageRequest) {
    return this.#page(accessToken, path`/${this.#audience}/announcements`, PortalAnnouncementModel, query);
  }

  feedback(accessToken: AccessToken, query: StatusPageRequest) {
    return this.#page(accessToken, path`/${this.#audience}/feedback`, PortalFeedbackModel, query);
  }

  feedbackDetail(accessToken: AccessToken, id: string) {
    return this.call('GET', path`/${this.#audience}/feedback/${id}`, PortalFeedbackModel, { accessToken });
  }

  /** Returns the feedback with the new message in it. */
  replyFeedback(accessToken: AccessToken, id: string, content: string) {
    return this.call('POST', path`/${this.#audience}/feedback/${id}/messages`, PortalFeedbackModel, {
      accessToken,
      body: { content },
    });
  }

  async createFeedback(
    accessToken: AccessToken,
    category: string,
    content: string,
    filePaths: readonly string[],
  ) {
    return this.call('POST', path`/${this.#audience}/feedback`, PortalFeedbackModel, {
      accessToken,
      form: {
        fields: { category, content: content.trim() },
        files: await compressedImageFiles('files', filePaths),
      },
      timeoutMs: letterTimeoutMs,
      failureTexts: { timeout: '反馈图片上传超时，请稍后重试' },
    });
  }

  downloadFeedbackAttachment(accessToken: AccessToken, id: string, attachmentId: string) {
    return this.#picture(
      accessToken,
      path`/${this.#audience}/feedback/${id}/attachments/${attachmentId}/content`,
    );
  }

  reports(accessToken: AccessToken, query: StatusPageRequest) {
    return this.#page(accessToken, path`/${this.#audience}/reports`, PortalReportModel, query);
  }

  async createReport(
    accessToken: AccessToken,
    { targetType, targetId, category, description, filePaths }: ReportDraft,
  ) {
    const fields = {
      targetType,
      category: category.trim(),
      description: description.trim(),
      targetId: targetId?.trim(),
    };
    return this.call('POST', path`/${this.#audience}/reports`, PortalReportModel, {
      accessToken,
      form: { fields, files: await compressedImageFiles('files', filePaths) },
      timeoutMs: letterTimeoutMs,
      failureTexts: { timeout: '举报图片上传超时，请稍后重试' },
    });
  }

  downloadReportAttachment(accessToken: AccessToken, id: string, attachmentId: string) {
    return this.#picture(
      accessToken,
      path`/${this.#audience}/reports/${id}/attachments/${attachmentId}/content`,
    );
  }

  #page<Item, Wire>(
    accessToken: AccessToken,
    path: Path,
    item: JsonReader<Item, Wire>,
    query: StatusPageRequest,
  ) {
    return this.call('GET', path, portalPageOf(item), { accessToken, query });
  }

  #picture(accessToken: AccessToken, path: Path) {
    return this.callForBytes(path, 'image/*', {
      accessToken,
      failureTexts: { timeout: '反馈图片加载超时', format: '反馈图片加载失败' },
    });
  }
}

export class CustomerPortalApi extends PortalApi {
  constructor(client: ApiClient, apiBase: string) {
    super(client, apiBase, 'customer');
  }
}

export class WorkerPortalApi extends PortalApi {
  constructor(client: ApiClient, apiBase: string) {
    super(client, apiBase, 'worker');
  }
}
