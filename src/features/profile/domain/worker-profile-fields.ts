import { valueKey } from '#runtime/providers/index.ts';
import type { WorkerProfile } from './worker-profile.ts';

/** What technicians write about themselves, as the backend expects it. */
export interface WorkerApplicationInput {
  readonly displayName: string;
  readonly yearsExperience: number;
  readonly introduction: string;
  readonly heightCm?: number;
  readonly weightKg?: number;
}

/** The same as texts, exactly as in the form. */
export interface WorkerProfileFields {
  readonly displayName: string;
  readonly yearsExperience: string;
  readonly heightCm: string;
  readonly weightKg: string;
  readonly introduction: string;
}

/** With `includeProposed`, public details that still wait for their review come first. */
export function workerProfileFields(profile: WorkerProfile, includeProposed = false): WorkerProfileFields {
  const proposed = (includeProposed && profile.proposedDetails) || {};
  const text = (key: 'displayName' | 'introduction') => {
    const value = proposed[key];
    return (typeof value === 'string' ? value : profile[key]) ?? '';
  };
  const number = (key: 'yearsExperience' | 'heightCm' | 'weightKg') => {
    const value = proposed[key];
    return typeof value === 'number' ? value : profile[key];
  };
  return {
    displayName: text('displayName'),
    yearsExperience: wholeNumberText(number('yearsExperience')),
    heightCm: wholeNumberText(number('heightCm')),
    weightKg: decimalText(number('weightKg')),
    introduction: text('introduction'),
  };
}

/**
 * The form for public details: what waits for its review comes first. What the form has `submitted` itself stays in it,
 * also if it was rejected or cleared a number, until something else is submitted on another phone.
 */
export function publicProfileFields(profile: WorkerProfile, submitted?: WorkerProfileFields) {
  const saved = workerProfileFields(profile, true);
  if (!submitted) return saved;
  const isRejected = profile.publicProfileReviewStatus === 'REJECTED' && !profile.proposedDetails;
  const own = { ...profile, proposedDetails: publicProfileChangeFrom(submitted) };
  return isRejected || valueKey(saved) === valueKey(workerProfileFields(own, true)) ? submitted : saved;
}

const wholeNumberText = (value: number | undefined) => (value === undefined ? '' : String(Math.trunc(value)));

/** A weight shows that it may have a decimal: 55.0. */
function decimalText(value: number | undefined) {
  if (value === undefined) return '';
  return Number.isInteger(value) ? value.toFixed(1) : String(value);
}

/** Parses the texts. Check them first: experience has to be a number. */
export function workerApplicationFrom(fields: WorkerProfileFields): WorkerApplicationInput {
  const yearsExperience = wholeNumberIn(fields.yearsExperience);
  if (yearsExperience === undefined) throw new TypeError('The experience is no number');
  return {
    displayName: fields.displayName.trim(),
    yearsExperience,
    introduction: fields.introduction.trim(),
    heightCm: wholeNumberIn(fields.heightCm),
    weightKg: decimalIn(fields.weightKg),
  };
}

/** Sends an empty height or weight as `null`, which clears it. */
export function publicProfileChangeFrom(fields: WorkerProfileFields) {
  const application = workerApplicationFrom(fields);
  const { heightCm = null, weightKg = null } = application;
  return { ...application, heightCm, weightKg };
}

/*
 * What is wrong with a field as it was typed; `undefined` if nothing is.
 */

export function validateName(text: string, onboarding = false) {
  const length = shownLength(text.trim());
  if (length < 2) return onboarding ? '请至少填写 2 个字' : '昵称至少输入 2 个字符';
  return length > 5 ? '昵称最多输入 5 个字符' : undefined;
}

export const validateExperience = (text: string) =>
  isWithin(wholeNumberIn(text), 0, 60) ? undefined : '请输入 0–60';

export const validateHeight = (text: string) =>
  !text.trim() || isWithin(wholeNumberIn(text), 100, 250) ? undefined : '请输入 100–250';

export const validateWeight = (text: string) =>
  !text.trim() || isWithin(decimalIn(text), 25, 300) ? undefined : '请输入 25–300';

/** A selector that only picks how the character before it looks isn't counted. */
const shownLength = (text: string) => [...text.replace(/(?<!^|\uFE0E|\uFE0F)(?:\uFE0E|\uFE0F)/g, '')].length;

const wholeNumberIn = (text: string) => (/^[+-]?\d+$/.test(text.trim()) ? Number(text) : undefined);

const decimalIn = (text: string) => (/^[+-]?(\d+\.?\d*|\.\d+)$/.test(text.trim()) ? Number(text) : undefined);

const isWithin = (value: number | undefined, least: number, most: number) =>
  value !== undefined && value >= least && value <= most;
