/*
 * Checks the application checklist and the paper requirements on data that went through the same
 * parsing as a backend answer. dataOf starts from a bare draft profile, and each table adds only
 * what its case is about. The first table goes from an empty application to a complete one, so it
 * also fixes which gap is named first when there are several. The last one covers which stage and
 * correction target let papers be changed.
 */
import { expect, test } from 'vitest';
import { WorkerOnboardingModel } from '#api/worker-onboarding-models.ts';
import { WorkerProfileModel } from '#api/worker-profile-models.ts';
import { workerProfileFrom } from '#features/profile/domain/worker-profile.ts';
import { workerProfileData } from '#features/profile/domain/worker-profile-data.ts';
import { workerApplicationChecklist } from './worker-application-checklist.ts';
import { workerCertificationRequirements } from './worker-certification-requirements.ts';

const front = { code: 'FRONT', name: '身份证人像面', isRequired: true };
const back = { code: 'BACK', isRequired: true };
const extra = { code: 'EXTRA', name: '无犯罪记录证明' };
/**
 * The optional type stands between the required ones, so the expected order of the uploaded papers
 * shows that they follow the types.
 */
const allTypes = [front, extra, back];
const paperOf = (documentType: string) => ({ documentType, id: `${documentType}-1` });
/**
 * BACK has no id: it counts as there, but can't be previewed. The unknown type matches nothing
 * that is asked for.
 */
const papers = [paperOf('FRONT'), { documentType: 'BACK' }, paperOf('unknown'), paperOf('EXTRA')];
/**
 * Zero years is an answer, not a gap.
 */
const named = { displayName: '小陆', yearsExperience: 0 };

const dataOf = (profile: object, documentTypes: object[] = [], documents: object[] = [], isReady = false) =>
  workerProfileData(
    workerProfileFrom(WorkerProfileModel.fromJson({ applicationStatus: 'DRAFT', ...profile })),
    WorkerOnboardingModel.fromJson({
      certification: { documentTypes, documents },
      receivingAccount: { detailsReadyForReview: isReady },
    }),
  );

// Each row adds what the row before it was told to supply. The first also lacks the document
// types, yet only the basic fields are named.
test.each([
  ['both names', dataOf({ displayName: '  ' }), '基本信息还缺：昵称、从业经验'],
  ['what the platform asks for', dataOf(named), '证件信息配置加载失败，请刷新后重试'],
  ['papers, by name or code', dataOf(named, allTypes), '证件信息还缺：身份证人像面、BACK'],
  ['an account', dataOf(named, allTypes, papers), '请先填写结算账户、联系方式和经营地址'],
  ['nothing', dataOf(named, allTypes, papers, true), undefined],
])('what keeps an application back that lacks %s', (_, data, error) => {
  const checklist = workerApplicationChecklist(data);
  expect(checklist.submissionError).toBe(error);
  expect(checklist.submission).toEqual(error ? undefined : { ...named, introduction: '' });
});

test('a paper counts once it is there, and can be looked at if it has an id', () => {
  const requirements = workerCertificationRequirements(dataOf(named, allTypes, papers));
  expect(requirements).toMatchObject({ complete: true, missingRequiredNames: [] });
  expect(requirements.uploadedDocuments.map(({ code }) => code)).toEqual(['FRONT', 'EXTRA']);
});

test.each([
  ['NEEDS_CHANGES', 'CERTIFICATION', { correctionNote: '太暗', isReadOnly: false }],
  ['NEEDS_CHANGES', 'RECEIVING', { correctionNote: undefined, isReadOnly: false }],
  ['REJECTED', 'CERTIFICATION', { correctionNote: undefined, isReadOnly: false }],
  ['APPROVED', 'BOTH', { correctionNote: '太暗', isReadOnly: false }],
  ['APPROVED', 'RECEIVING', { correctionNote: undefined, isReadOnly: true }],
  ['APPROVED', undefined, { correctionNote: undefined, isReadOnly: true }],
])(
  'papers of an application that is %s, to be corrected: %s',
  (applicationStatus, correctionTarget, expected) => {
    // The blanks around the reason show that the note is trimmed.
    const data = dataOf({ ...named, applicationStatus, correctionTarget, rejectionReason: ' 太暗 ' });
    expect(workerCertificationRequirements(data)).toMatchObject(expected);
  },
);
