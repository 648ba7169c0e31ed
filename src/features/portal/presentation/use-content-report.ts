import { useState } from 'react';
import { ApiConnectionException } from '#api/client/errors.ts';
import { errorText, requestFailures } from '#core/errors/error-text.ts';
import { useRoute } from '#runtime/navigation/index.ts';
import { useProviders, useValue } from '#runtime/providers/index.ts';
import { useAttempt } from '#shared/ui/buttons/use-attempt.ts';
import { showCorvaneCupertinoActionSheet } from '#shared/ui/dialogs/show-corvane-cupertino-action-sheet.tsx';
import { CorvaneToast } from '#shared/ui/toast/corvane-toast.ts';
import {
  contentNoun,
  type ReportedContent,
  reportContent,
  reportedContentsProvider,
  reportUnderWay,
} from '../application/content-report.ts';

const reasons = ['色情低俗', '辱骂骚扰', '广告诈骗', '违法违规', '其他不当内容'];

/**
 * Returns how to report a post or a comment where it stands: a reason, and it is sent. For the page, since the row that
 * asks for it may go meanwhile. The function is the same on every render.
 */
export function useContentReport() {
  const providers = useProviders();
  const route = useRoute();
  const attempt = useAttempt(showFailure);
  const [report] = useState(
    () => (content: ReportedContent) =>
      attempt(async () => {
        const reason = await showCorvaneCupertinoActionSheet(
          route,
          reasons.map((value) => ({ value, label: value })),
          { title: `举报${contentNoun(content)}：选择原因并提交` },
        );
        if (!reason) return;
        await reportContent(providers, content, reason);
        return { success: '举报已提交，可在“我的举报”查看处理结果' };
      }),
  );
  return report;
}

const showFailure = (error: unknown) =>
  CorvaneToast.info(
    error instanceof ApiConnectionException
      ? '举报提交失败，请检查网络后重试'
      : errorText(error, '举报提交失败，请稍后重试', requestFailures),
  );

/** What a button says that reports it: "举报" while it may be pressed. */
export function useContentReportLabel(content: ReportedContent): '举报' | '处理中' | '已举报' {
  const reported = useProviders().notifier(reportedContentsProvider);
  const isReported = useValue(reportedContentsProvider, () => reported.has(content));
  const isSending = useValue(reportUnderWay(content)) !== undefined;
  return isReported ? '已举报' : isSending ? '处理中' : '举报';
}
