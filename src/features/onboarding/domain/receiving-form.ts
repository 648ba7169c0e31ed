import type { WorkerReceivingDetailsModel } from '#api/worker-onboarding-models.ts';
import { StateError } from '#core/errors/state-error.ts';
import {
  groupBankCardNumber,
  normalizeBankCardNumber,
  normalizeChineseMainlandPhone,
} from '#core/input/number-rules.ts';
import type { RegionCitySelection, RegionSelection } from '#core/regions/regions.ts';

/** The rows of the form, and what the backend has on record beside them, which goes back as it came. */
const detailKeys = [
  'customerName',
  'certificateNo',
  'cardNo',
  'email',
  'corporateName',
  'corporateCertId',
  'industryId',
  'bankName',
  'depositBankName',
  'legalIdValidFrom',
  'legalIdValidTo',
  'registeredAddress',
  'legalIdAddress',
  'licenseValidFrom',
  'licenseValidTo',
  'address',
] as const;
type DetailKey = (typeof detailKeys)[number];

export type ReceivingFieldKey = DetailKey | 'contactPhone';
type ReceivingValues = Readonly<Partial<Record<ReceivingFieldKey, string>>>;

/** What somebody fills in about the account that their money goes to. */
export interface ReceivingFormData {
  readonly values: ReceivingValues;
  /** Where the business is. */
  readonly region: RegionSelection | undefined;
  readonly depositBankRegion: RegionCitySelection | undefined;
}

/** The form with what somebody has touched: of its rows, too, only those. */
export const withTouched = (
  saved: ReceivingFormData,
  touched: Partial<ReceivingFormData>,
): ReceivingFormData => ({ ...saved, ...touched, values: { ...saved.values, ...touched.values } });

/** An end of validity that never comes: as people read it, and as the backend stores it. */
export const forever = '长期有效';
const storedForever = 'forever';

/** The default domain of an e-mail address that is made from a phone number. */
const merchantEmailDomain: string = import.meta.env.MERCHANT_EMAIL_DOMAIN ?? 'merchant.lanqihui.com';

/** Nothing for a subject that can't be edited here: only self-employed businesses can apply. */
export function receivingFormFrom({
  subjectType,
  details,
}: WorkerReceivingDetailsModel): ReceivingFormData | undefined {
  if (subjectType !== 'PERSONAL' && subjectType !== 'ENTERPRISE') {
    throw new StateError('入驻资料加载异常，请重试');
  }
  if (subjectType === 'PERSONAL' || !details.selfEmployed) return undefined;
  const values: Partial<Record<ReceivingFieldKey, string>> = {};
  for (const key of detailKeys) {
    const value = details[key];
    if (value !== undefined) values[key] = value === storedForever ? forever : value;
  }
  if (values.cardNo) values.cardNo = groupBankCardNumber(values.cardNo);
  const phone = details.contactMobile || details.corporateMobile || details.servicePhone;
  if (phone) values.contactPhone = phone;
  return { values, region: regionOf(details), depositBankRegion: depositBankRegionOf(details) };
}

type Details = WorkerReceivingDetailsModel['details'];

function regionOf(details: Details): RegionSelection | undefined {
  const { provinceCode, provinceName, cityCode, cityName, districtCode, districtName } = details;
  if (!provinceCode || !provinceName || !cityCode || !cityName || !districtCode || !districtName) {
    return undefined;
  }
  return { provinceCode, provinceName, cityCode, cityName, districtCode, districtName };
}

/** The backend keeps the names alone. */
function depositBankRegionOf({ depositBankProvince: province, depositBankCity: city }: Details) {
  if (province === undefined || city === undefined) return undefined;
  return { provinceCode: province, provinceName: province, cityCode: city, cityName: city };
}

const phoneIn = ({ contactPhone = '' }: ReceivingValues) => normalizeChineseMainlandPhone(contactPhone);

/** Copies the rows that are there, without the blanks around them. */
function trimmed(values: ReceivingValues, keys: readonly DetailKey[]) {
  return Object.fromEntries(
    keys.flatMap((key) => {
      const value = values[key];
      return value === undefined ? [] : [[key, value.trim()]];
    }),
  );
}

const emailOf = (phone: string) => `${phone}@${merchantEmailDomain}`;

/** What both the draft and the full details say. */
function sharedBody({ values, region, depositBankRegion }: ReceivingFormData) {
  const phone = phoneIn(values);
  return {
    ...trimmed(values, ['address', 'email', 'industryId', 'bankName', 'depositBankName']),
    cardNo: normalizeBankCardNumber(values.cardNo ?? ''),
    provinceCode: region?.provinceCode,
    cityCode: region?.cityCode,
    districtCode: region?.districtCode,
    servicePhone: phone,
    contactMobile: phone,
    corporateMobile: phone,
    depositBankProvince: depositBankRegion?.provinceName ?? null,
    depositBankCity: depositBankRegion?.cityName ?? null,
  };
}

/**
 * Before the approval: bank account and contact only. The form doesn't ask for an e-mail address, so one is made from
 * the phone number, and follows it. One that somebody has given stays.
 */
export function receivingDraftBody(form: ReceivingFormData, loaded: ReceivingValues) {
  const phone = phoneIn(form.values);
  const loadedPhone = phoneIn(loaded);
  const email = form.values.email?.trim() ?? '';
  const isMade = !email || (loadedPhone !== '' && email.toLowerCase() === emailOf(loadedPhone).toLowerCase());
  return { ...sharedBody(form), email: isMade ? emailOf(phone) : email };
}

/** After it: the business and its owner, too. */
export function receivingDetailsBody(form: ReceivingFormData) {
  const { values } = form;
  const dates = trimmed(values, ['legalIdValidFrom', 'legalIdValidTo', 'licenseValidFrom', 'licenseValidTo']);
  return {
    ...sharedBody(form),
    ...trimmed(values, [
      'customerName',
      'corporateName',
      'corporateCertId',
      'registeredAddress',
      'legalIdAddress',
    ]),
    ...Object.fromEntries(
      Object.entries(dates).map(([key, date]) => [key, date === forever ? storedForever : date]),
    ),
    certificateNo: (values.certificateNo ?? '').replace(/\s/g, '').toUpperCase(),
    corporateCertType: 'ID',
  };
}

/** What is wrong with a row as it was filled in; nothing if it is right. */
export const receivingFieldErrors = {
  bankCard: (text: string) =>
    /^\d{10,30}$/.test(normalizeBankCardNumber(text)) ? undefined : '请输入 10–30 位银行卡号',
  date: (text: string, allowForever: boolean) =>
    (allowForever && text.trim() === forever) || /^\d{4}-\d{2}-\d{2}$/.test(text.trim())
      ? undefined
      : '请选择有效日期',
  address: (text: string) => {
    const { length } = text.trim();
    return length >= 5 && length <= 200 ? undefined : '请输入 5～200 个字符的详细地址';
  },
  email: (text: string) => {
    if (!text.trim()) return '请输入邮箱';
    return /^[^@\s]+@[^@\s]+\.[^@\s]+$/.test(text.trim()) ? undefined : '请输入有效的邮箱';
  },
};
