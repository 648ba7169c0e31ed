import type { WireOf } from '#api/json/index.ts';
import type { WorkerOnboardingModel } from '#api/worker-onboarding-models.ts';
import type { WorkerProfileModel } from '#api/worker-profile-models.ts';
import type { Area } from '../area.ts';
import { Refusal, succeed } from '../envelope.ts';
import { accountIdOf, people } from '../people.ts';
import { type Technician, technicians } from '../world/technicians.ts';
import { realtime } from './realtime.ts';
import { type DemoAccount, sessions } from './sessions.ts';

interface Applicant {
  readonly profile: WireOf<typeof WorkerProfileModel>;
  readonly onboarding: WireOf<typeof WorkerOnboardingModel>;
}

const [, , , applicant] = people;

const commitmentStatement = '我承诺遵守平台的服务规范，尊重每一位客户，保障服务安全。';

/** What everybody finds before the first step. */
const nothingDone: Applicant['onboarding'] = {
  receivingRequirement: 'ANY',
  receivingChannelsReady: false,
  certification: {
    documentTypes: [
      { code: 'ID_CARD_FRONT', name: '身份证人像面', isRequired: true },
      { code: 'ID_CARD_BACK', name: '身份证国徽面', isRequired: true },
      { code: 'HEALTH_CERTIFICATE', name: '健康证', isRequired: true },
    ],
    documents: [],
  },
  commitmentVideo: { status: 'NOT_SUBMITTED', statement: commitmentStatement },
};

const everythingDone: Applicant['onboarding'] = {
  ...nothingDone,
  receivingChannelsReady: true,
  receivingAccount: {
    detailsReadyForReview: true,
    overallStatus: 'READY',
    wechatConfirmationStatus: 'SUCCEEDED',
    wechatConfirmationResult: 'AUTHORIZED',
  },
  commitmentVideo: { status: 'APPROVED', statement: commitmentStatement },
};

/** Who works as a technician, who wants to, and what they still lack for their first order. */
export const workerProfiles = {
  name: 'workerProfiles',
  open({ api, use }) {
    const { accountOf } = use(sessions);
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

    const applicantOf = ({ id, phone }: DemoAccount): Applicant =>
      applicants.get(id) ?? {
        profile: { applicationStatus: 'NOT_APPLIED', phone },
        onboarding: nothingDone,
      };

    const change = (accountId: string, profile: Partial<Applicant['profile']>) => {
      const known = applicants.get(accountId);
      if (!known) throw new Error(`${accountId} has never applied`);
      applicants.set(accountId, { ...known, profile: { ...known.profile, ...profile } });
      conversations.to(accountId).emit('worker.onboarding.changed');
    };

    api.get('/worker/profile', (c) => succeed(c, applicantOf(accountOf(c)).profile));
    api.get('/worker/profile/onboarding/receiving-channels', (c) =>
      succeed(c, applicantOf(accountOf(c)).onboarding),
    );

    api.post('/worker/profile/avatar-change', async (c) => {
      const { file } = await c.req.parseBody();
      if (!(file instanceof File)) throw new Refusal(422, 'IMAGE_REQUIRED', '请选择图片');
      change(accountOf(c).id, { avatarReview: { status: 'PENDING' } });
      return succeed(c, {});
    });

    return {
      actions: {
        /** Both notify the account's open apps. */
        approve: (accountId: string) =>
          change(accountId, { applicationStatus: 'APPROVED', rejectionReason: null }),
        withdrawApproval: (accountId: string) =>
          change(accountId, { applicationStatus: 'REJECTED', rejectionReason: '健康证已过期，请重新提交' }),
      },
    };
  },
} satisfies Area;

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
