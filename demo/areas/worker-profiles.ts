import type { WireOf } from '#api/json/index.ts';
import type { WorkerOnboardingModel } from '#api/worker-onboarding-models.ts';
import type { WorkerProfileModel } from '#api/worker-profile-models.ts';
import type { Area } from '../area.ts';
import { succeed } from '../envelope.ts';
import { accountIdOf, people } from '../people.ts';
import { realtime } from './realtime.ts';
import { type DemoAccount, sessions } from './sessions.ts';

interface Technician {
  readonly profile: WireOf<typeof WorkerProfileModel>;
  readonly onboarding: WireOf<typeof WorkerOnboardingModel>;
}

const [, , technician, applicant] = people;

const commitmentStatement = '我承诺遵守平台的服务规范，尊重每一位客户，保障服务安全。';

/** What everybody finds before the first step. */
const nothingDone: Technician['onboarding'] = {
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

const everythingDone: Technician['onboarding'] = {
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

    const technicians = new Map<string, Technician>([
      [
        accountIdOf(technician),
        {
          profile: {
            applicationStatus: 'APPROVED',
            workerNo: 'JS1003',
            phone: technician.phone,
            displayName: technician.name,
            gender: 'FEMALE',
            cityName: '杭州',
            yearsExperience: 8,
            heightCm: 165,
            weightKg: 52.5,
            introduction: '擅长肩颈调理和中式推拿，手法细致，力道可以随时沟通。',
          },
          onboarding: everythingDone,
        },
      ],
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

    const technicianOf = ({ id, phone }: DemoAccount): Technician =>
      technicians.get(id) ?? {
        profile: { applicationStatus: 'NOT_APPLIED', phone },
        onboarding: nothingDone,
      };

    const change = (accountId: string, profile: Partial<Technician['profile']>) => {
      const known = technicians.get(accountId);
      if (!known) throw new Error(`${accountId} has never applied`);
      technicians.set(accountId, { ...known, profile: { ...known.profile, ...profile } });
      conversations.to(accountId).emit('worker.onboarding.changed');
    };

    api.get('/worker/profile', (c) => succeed(c, technicianOf(accountOf(c)).profile));
    api.get('/worker/profile/onboarding/receiving-channels', (c) =>
      succeed(c, technicianOf(accountOf(c)).onboarding),
    );

    return {
      actions: {
        /** The account's open apps hear of both. */
        approve: (accountId: string) =>
          change(accountId, { applicationStatus: 'APPROVED', rejectionReason: null }),
        withdrawApproval: (accountId: string) =>
          change(accountId, { applicationStatus: 'REJECTED', rejectionReason: '健康证已过期，请重新提交' }),
      },
    };
  },
} satisfies Area;
