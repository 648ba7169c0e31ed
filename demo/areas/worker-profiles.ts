/*
 * Keeps one record per account with the state of a technician's application and of the onboarding
 * steps, and answers the signed-in account's two GET requests from it. Reads go through
 * applicantOf, which makes up an untouched record for accounts the map doesn't hold. Writes go
 * through change, which replaces the record and then tells the account's apps. Other areas share
 * this state through the functions that open returns.
 */
import type { WireOf } from '#api/json/index.ts';
import type { WorkerOnboardingModel } from '#api/worker-onboarding-models.ts';
import type { WorkerProfileModel } from '#api/worker-profile-models.ts';
import type { Area } from '../area.ts';
import { succeed } from '../envelope.ts';
import { accountIdOf, people } from '../people.ts';
import { type Technician, technicians } from '../world/technicians.ts';
import { realtime } from './realtime.ts';
import { type DemoAccount, sessions } from './sessions.ts';

type Onboarding = WireOf<typeof WorkerOnboardingModel>;

interface Applicant {
  readonly profile: WireOf<typeof WorkerProfileModel>;
  readonly onboarding: Onboarding;
}

export type ApplicationStatus = Applicant['profile']['applicationStatus'];

const [, , , applicant] = people;

const commitmentStatement =
  '我是本人，自愿加入澜栖汇。我承诺遵守平台服务规范，尊重每一位客户，只提供正规的健康养护服务，并对我的服务安全负责。';

/** What everybody finds before the first step. */
const nothingDone: Onboarding = {
  receivingRequirement: 'BOTH',
  receivingChannelsReady: false,
  certification: {
    documentTypes: [
      {
        code: 'ID_CARD_FRONT',
        name: '身份证人像面',
        isRequired: true,
        uploadInstructions: '请拍摄原件，四角完整、文字清晰、没有反光。',
      },
      { code: 'ID_CARD_BACK', name: '身份证国徽面', isRequired: true },
      {
        code: 'BUSINESS_LICENSE',
        name: '个体工商户营业执照',
        isRequired: true,
        uploadInstructions: '执照上的经营者须为本人。',
      },
      { code: 'HEALTH_CERTIFICATE', name: '健康证', isRequired: true },
      {
        code: 'SELFIE',
        name: '本人近照',
        isRequired: true,
        uploadInstructions: '请现场拍摄，正面免冠、露出双眼。',
        uploadSource: 'CAMERA_ONLY',
      },
      { code: 'NO_CRIMINAL_RECORD', name: '无犯罪记录证明', isRequired: false },
    ],
    documents: [],
  },
  commitmentVideo: { status: 'NOT_SUBMITTED', statement: commitmentStatement },
};

const everythingDone: Onboarding = {
  ...nothingDone,
  receivingChannelsReady: true,
  receivingAccount: {
    detailsReadyForReview: true,
    overallStatus: 'READY',
    wechatConfirmationStatus: 'SUCCEEDED',
    wechatConfirmationResult: 'AUTHORIZED',
  },
  alipayReceiving: { enabled: true, reportStatus: 'SUCCEEDED', confirmation: { authorized: true } },
  commitmentVideo: { status: 'APPROVED', statement: commitmentStatement },
};

/** Who works as a technician, who wants to, and what they still lack for their first order. */
export const workerProfiles = {
  name: 'workerProfiles',
  open({ api, use }) {
    const { accountOf, accountNamed } = use(sessions);
    const { conversations } = use(realtime);

    const applicants = new Map<string, Applicant>([
      ...technicians.map((technician): [string, Applicant] => [
        technician.accountId,
        { profile: approved(technician), onboarding: everythingDone },
      ]),
      [
        accountIdOf(applicant),
        {
          profile: {
            applicationStatus: 'DRAFT',
            phone: applicant.phone,
            displayName: applicant.name,
            yearsExperience: 3,
          },
          onboarding: nothingDone,
        },
      ],
    ]);

    /** Whether customers can find and book them. */
    const mayWork = ({ accountId }: Technician) => {
      // Both approvals count: someone whose profile is approved but whose commitment video is
      // still NOT_SUBMITTED may not work. The id alone is enough here, as the phone plays no part
      // in the answer.
      const { profile, onboarding } = applicantOf({ id: accountId });
      return profile.applicationStatus === 'APPROVED' && onboarding.commitmentVideo?.status === 'APPROVED';
    };

    // The fallback isn't stored. An account enters the map with its first change, and until then
    // each call builds the profile anew around the shared nothingDone, so callers mustn't modify
    // what they get.
    const applicantOf = ({ id, phone }: Pick<DemoAccount, 'id' | 'phone'>): Applicant =>
      applicants.get(id) ?? {
        profile: { applicationStatus: 'NOT_APPLIED', phone },
        onboarding: nothingDone,
      };

    /** Notifies the account's open apps, too. */
    const change = (
      accountId: string,
      profile: Partial<Applicant['profile']>,
      onboarding: Partial<Onboarding> = {},
    ): Applicant => {
      // Looks the account up so that a record stored for the first time gets its phone; for an
      // unknown account it goes without one.
      const known = applicantOf(accountNamed(accountId) ?? { id: accountId });
      // Merges one level deep: a nested value such as commitmentVideo has to be passed whole, and
      // a null overwrites while a left-out key keeps its value.
      const changed = {
        profile: { ...known.profile, ...profile },
        onboarding: { ...known.onboarding, ...onboarding },
      };
      // Stored before the event goes out, so that an app fetching again on hearing it gets the new
      // record.
      applicants.set(accountId, changed);
      conversations.to(accountId).emit('worker.onboarding.changed');
      return changed;
    };

    api.get('/worker/profile', (c) => succeed(c, applicantOf(accountOf(c)).profile));
    api.get('/worker/profile/onboarding/receiving-channels', (c) =>
      succeed(c, applicantOf(accountOf(c)).onboarding),
    );

    return {
      applicantOf,
      mayWork,
      change,
      actions: {
        // The null is needed because change merges: without it the reason from withdrawApproval
        // would stay on the approved profile.
        approve: (accountId: string) =>
          change(accountId, { applicationStatus: 'APPROVED', rejectionReason: null }),
        withdrawApproval: (accountId: string) =>
          change(accountId, { applicationStatus: 'REJECTED', rejectionReason: '健康证已过期，请重新提交' }),
      },
    };
  },
} satisfies Area;

/**
 * Profiles carry the city without its suffix, so 杭州市 becomes 杭州; a 市 elsewhere in the name stays.
 */
const approved = (technician: Technician): Applicant['profile'] => ({
  applicationStatus: 'APPROVED',
  workerNo: technician.workerNo,
  phone: technician.phone,
  displayName: technician.name,
  avatarUrl: technician.photoUrl,
  gender: technician.gender,
  cityName: technician.base.city.replace(/市$/, ''),
  yearsExperience: technician.yearsExperience,
  heightCm: technician.heightCm,
  weightKg: technician.weightKg,
  introduction: technician.introduction,
});
