import { expect, test } from 'vitest';
import { WorkerOnboardingModel } from '#api/worker-onboarding-models.ts';
import { WorkerProfileModel } from '#api/worker-profile-models.ts';
import { workerProfileFrom } from './worker-profile.ts';
import { workerProfileData } from './worker-profile-data.ts';
import {
  publicProfileChangeFrom,
  validateExperience,
  validateHeight,
  validateName,
  validateWeight,
  workerApplicationFrom,
  workerProfileFields,
} from './worker-profile-fields.ts';

const profileOf = (json: object) => workerProfileFrom(WorkerProfileModel.fromJson(json));

const wechat = {
  receivingAccount: {
    overallStatus: 'READY',
    wechatConfirmationStatus: 'SUCCEEDED',
    wechatConfirmationResult: 'AUTHORIZED',
  },
};
const alipay = { alipayReceiving: { reportStatus: 'SUCCEEDED', confirmation: { authorized: true } } };
const unconfirmedAlipay = {
  alipayReceiving: { reportStatus: 'SUCCEEDED', confirmation: { authorized: 'true' } },
};

test.each([
  ['nothing is known', {}, false],
  ['one of both required ways is missing', wechat, false],
  ['both ways are ready', { ...wechat, ...alipay }, true],
  ['Alipay has not quite confirmed', { ...wechat, ...unconfirmedAlipay }, false],
  ['any way will do', { ...alipay, receivingRequirement: 'ANY' }, true],
  ['the wrong way is ready', { ...alipay, receivingRequirement: 'WECHAT' }, false],
  ['the requirement is unknown', { ...alipay, receivingRequirement: 'any' }, false],
  ['the backend says no', { ...wechat, ...alipay, receivingChannelsReady: false }, false],
  ['the backend says yes', { receivingChannelsReady: true }, true],
])('whether money can reach the technician when %s', (_, onboarding, ready) => {
  const data = workerProfileData(
    profileOf({ applicationStatus: 'APPROVED' }),
    WorkerOnboardingModel.fromJson(onboarding),
  );
  expect(data.requiredReceivingReady).toBe(ready);
});

test.each([
  ['APPROVED', 'APPROVED', { canEnterCommitmentStep: true, canEnterWorkbench: true }],
  ['APPROVED', 'PENDING_REVIEW', { canEnterCommitmentStep: true, canEnterWorkbench: false }],
  ['REJECTED', 'APPROVED', { canEnterCommitmentStep: false, canEnterWorkbench: false }],
])('the gates of a technician who is %s and whose video is %s', (applicationStatus, status, gates) => {
  const onboarding = { receivingChannelsReady: true, commitmentVideo: { status } };
  const data = workerProfileData(
    profileOf({ applicationStatus }),
    WorkerOnboardingModel.fromJson(onboarding),
  );
  expect(data).toMatchObject(gates);
});

test.each([
  [validateName, ['三个字', '  两字 ', 'abcd\u2764\uFE0F'], [' 一 ', '一二三四五六', 'abcde\uFE0F\uFE0F']],
  [validateExperience, ['0', ' 60 '], ['', '61', '-1', '1.5', '三']],
  [validateHeight, ['', '  ', '100', '250'], ['99', '99.5', '251']],
  [validateWeight, ['', '25', '300.0', '52.5'], ['24.9', '300.1', 'Infinity', 'NaN', '5e1']],
])('what may stand in a field: %o', (validate, valid, invalid) => {
  for (const text of valid) expect(validate(text), text).toBeUndefined();
  for (const text of invalid) expect(validate(text), text).toBeTypeOf('string');
});

test('the form shows what is proposed and tells the backend what was cleared', () => {
  const profile = profileOf({
    applicationStatus: 'APPROVED',
    displayName: '知夏',
    yearsExperience: 8,
    weightKg: 55,
    publicProfileReview: { status: 'PENDING', proposedDetails: { displayName: '小夏', weightKg: null } },
  });
  expect(workerProfileFields(profile).displayName).toBe('知夏');
  const fields = workerProfileFields(profile, true);
  expect(fields).toEqual({
    displayName: '小夏',
    yearsExperience: '8',
    heightCm: '',
    weightKg: '55.0',
    introduction: '',
  });

  const cleared = { ...fields, displayName: ' 小夏 ', weightKg: ' ' };
  const application = { displayName: '小夏', yearsExperience: 8, introduction: '' };
  expect(JSON.parse(JSON.stringify(workerApplicationFrom(cleared)))).toEqual(application);
  expect(publicProfileChangeFrom(cleared)).toEqual({ ...application, heightCm: null, weightKg: null });
});
