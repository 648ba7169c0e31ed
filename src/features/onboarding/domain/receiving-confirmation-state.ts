/*
 * Turns the backend's onboarding data into flags and the next step that a screen can use, without
 * keeping any state. `receivingConfirmationState` derives the WeChat part itself and leaves the
 * next step to `nextActionOf` unless the account is authorized, and the Alipay part to
 * `alipayReceivingState`. Whether a WeChat code can be decoded also decides between two of the
 * steps.
 */
import type { WorkerOnboardingModel } from '#api/worker-onboarding-models.ts';
import { bytesOfBase64 } from '#runtime/base64.ts';
import { lookupTable } from '#runtime/lookup-table.ts';
import { isAlipayConfirmationQrUri } from '../data/alipay-confirmation-qr-service.ts';

/**
 * What comes next in the merchant's confirmation with WeChat. The backend may also name steps that this version doesn't
 * know.
 */
type ReceivingNextAction =
  | 'COMPLETED'
  | 'CONFIRM_CONTACT'
  | 'CONFIRM_LEGAL_PERSON'
  | 'AUTHORIZE_MERCHANT'
  | 'AUTHORIZE_EXISTING_MERCHANT'
  | 'WAIT_FOR_REVIEW'
  | 'CREATE_APPLICATION'
  | 'PLATFORM_ASSISTANCE';

/** How far the accounts have come through which a technician receives money. */
export type ReceivingConfirmationState = ReturnType<typeof receivingConfirmationState>;

export function receivingConfirmationState(onboarding: WorkerOnboardingModel) {
  const { receivingAccount: account, wechatConfirmation: confirmation } = onboarding;
  const isBound = account.configBindingStatus === 'SUCCEEDED';
  // Compared with undefined, so that a number of 0 also counts as an application.
  const hasApplied = confirmation.merchantConfirmNo !== undefined;
  const authorized =
    account.wechatConfirmationStatus === 'SUCCEEDED' && account.wechatConfirmationResult === 'AUTHORIZED';
  const wechatCode = confirmation.qrCode?.trim() ?? '';
  // Texts of blanks count as missing, both for the last error and for the rejection reason. A
  // reason with content is passed on untrimmed.
  return {
    authorized,
    confirmationCreated: hasApplied,
    shouldRefreshWechat: hasApplied && isBound && account.wechatConfirmationResult !== 'AUTHORIZED',
    readyForWechat: isBound && Boolean(account.externalSubMerchantNo?.trim()),
    waitingForWechatOpening:
      account.accountOpenStatus === 'SUCCEEDED' && account.merchantReportStatus === 'NOT_STARTED',
    hasWorkflowFailure:
      [
        account.overallStatus,
        account.accountOpenStatus,
        account.merchantReportStatus,
        account.configBindingStatus,
      ].includes('FAILED') || Boolean(account.lastErrorMessage?.trim()),
    wechatCode,
    nextAction: authorized ? 'COMPLETED' : nextActionOf(confirmation, wechatCode),
    commitmentStatus: onboarding.commitmentVideo.status ?? 'NOT_SUBMITTED',
    commitmentRejectionReason: onboarding.commitmentVideo.rejectionReason?.trim()
      ? onboarding.commitmentVideo.rejectionReason
      : undefined,
    alipay: alipayReceivingState(onboarding),
  };
}

function nextActionOf(
  { nextAction, merchantConfirmStatus, merchantConfirmNo }: WorkerOnboardingModel['wechatConfirmation'],
  code: string,
): string {
  // The backend's word goes first, even if it is a step outside `ReceivingNextAction`; that is why
  // the result is a plain string.
  if (nextAction !== undefined) return nextAction;
  // Built on each call because the entry for AUDIT_FREEZE depends on the code: one that can be
  // decoded lets the person authorize, otherwise the platform has to help.
  const actions = lookupTable<ReceivingNextAction>({
    CONTACT_CONFIRM: 'CONFIRM_CONTACT',
    LEGAL_CONFIRM: 'CONFIRM_LEGAL_PERSON',
    AUDIT_PASS: 'AUTHORIZE_MERCHANT',
    AUDIT_FREEZE: decodeWechatCode(code) ? 'AUTHORIZE_EXISTING_MERCHANT' : 'PLATFORM_ASSISTANCE',
    AUDIT_REJECT: 'PLATFORM_ASSISTANCE',
    CANCELED: 'PLATFORM_ASSISTANCE',
  });
  const known = actions[merchantConfirmStatus ?? ''];
  // With a status that is missing or not in the table, only the application number decides: none
  // yet means create one, otherwise wait.
  return known ?? (merchantConfirmNo === undefined ? 'CREATE_APPLICATION' : 'WAIT_FOR_REVIEW');
}

export type AlipayReceivingState = ReturnType<typeof alipayReceivingState>;

function alipayReceivingState({ alipayReceiving }: WorkerOnboardingModel) {
  // Without any Alipay data the flags come out false, and link and error undefined.
  const { enabled = false, reportStatus, confirmation } = alipayReceiving ?? {};
  const code = confirmation?.qrCode;
  const authorized = confirmation?.authorized ?? false;
  return {
    enabled,
    reported: reportStatus === 'SUCCEEDED',
    /** The link to the code, if it leads to Alipay. */
    codeLink: isAlipayConfirmationQrUri(code) ? code : undefined,
    canApply: confirmation?.canApply ?? false,
    authorized,
    shouldRefresh: Boolean(confirmation?.applicationCreated) && !authorized,
    error: confirmation?.errorMessage,
  };
}

/** The picture of a code that came as base64, maybe as a data address. Nothing if it isn't one. */
export function decodeWechatCode(code: string): Uint8Array | undefined {
  // Without a comma `indexOf` gives -1, so the slice starts at 0 and keeps the whole text. In
  // 'data:image/png;base64,iVBORw==' the comma is at 21, and 'iVBORw==' is left.
  const base64 = code.slice(code.indexOf(',') + 1);
  if (!base64) return undefined;
  try {
    return bytesOfBase64(base64);
  } catch {
    return undefined;
  }
}
