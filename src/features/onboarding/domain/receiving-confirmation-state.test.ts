/*
 * Feeds small pieces of backend JSON through the model and checks the state derived from them: the
 * next step with WeChat, failures and the Alipay link. Fields left out of the JSON stand for what
 * the backend hasn't said.
 */
import { expect, test } from 'vitest';
import { WorkerOnboardingModel } from '#api/worker-onboarding-models.ts';
import { receivingConfirmationState } from './receiving-confirmation-state.ts';

const stateOf = (json: object) => receivingConfirmationState(WorkerOnboardingModel.fromJson(json));
const authorized = { wechatConfirmationStatus: 'SUCCEEDED', wechatConfirmationResult: 'AUTHORIZED' };

// A `merchantConfirmNo` of 0 still means that there is an application, since only a missing one
// counts as none. The code '?' can't be decoded as base64, so a frozen audit leads to assistance.
test.each([
  ['nothing is known', {}, 'CREATE_APPLICATION'],
  ['there is an application', { merchantConfirmNo: 0 }, 'WAIT_FOR_REVIEW'],
  ['the backend names a step', { nextAction: 'NEW_STEP', merchantConfirmStatus: 'AUDIT_PASS' }, 'NEW_STEP'],
  ['the owner has to confirm', { merchantConfirmStatus: 'LEGAL_CONFIRM' }, 'CONFIRM_LEGAL_PERSON'],
  [
    'a known merchant has a code',
    { merchantConfirmStatus: 'AUDIT_FREEZE', qrCode: 'data:image/png;base64,iVBORw==' },
    'AUTHORIZE_EXISTING_MERCHANT',
  ],
  ['the code is none', { merchantConfirmStatus: 'AUDIT_FREEZE', qrCode: '?' }, 'PLATFORM_ASSISTANCE'],
])('what comes next with WeChat when %s', (_, wechatConfirmation, action) => {
  expect(stateOf({ wechatConfirmation }).nextAction).toBe(action);
  // A finished authorization goes before all of these, even before a step that the backend names.
  expect(stateOf({ wechatConfirmation, receivingAccount: authorized }).nextAction).toBe('COMPLETED');
});

test('blanks are no failure, and only a link to Alipay itself shows a code', () => {
  expect(stateOf({ receivingAccount: { lastErrorMessage: '  ' } }).hasWorkflowFailure).toBe(false);
  expect(stateOf({ receivingAccount: { merchantReportStatus: 'FAILED' } }).hasWorkflowFailure).toBe(true);
  const linkOf = (qrCode: string) =>
    stateOf({ alipayReceiving: { confirmation: { qrCode } } }).alipay.codeLink;
  expect(linkOf('https://mobilecodec.alipay.com/show.htm?code=1')).toBeDefined();
  expect(linkOf('https://elsewhere.test/show.htm?code=1')).toBeUndefined();
});
