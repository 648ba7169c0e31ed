/*
 * Checks the way of receiving details from the backend into a form and back into a request body,
 * and the rules for single rows. `formOf` loads a form from JSON, and `draftOf` lays edits over
 * the loaded values before building the draft.
 */
import { expect, test } from 'vitest';
import { WorkerReceivingDetailsModel } from '#api/worker-onboarding-models.ts';
import {
  type ReceivingFormData,
  receivingDetailsBody,
  receivingDraftBody,
  receivingFieldErrors,
  receivingFormFrom,
} from './receiving-form.ts';

const formOf = (details: object, subjectType = 'ENTERPRISE') =>
  receivingFormFrom(
    WorkerReceivingDetailsModel.fromJson({ subjectType, details: { selfEmployed: true, ...details } }),
  );
/**
 * The loaded values go along as second argument, so that the draft can be compared with what was
 * there before the edit.
 */
const draftOf = (loaded: object, values: ReceivingFormData['values']) => {
  const form = formOf(loaded) as ReceivingFormData;
  return receivingDraftBody({ ...form, values: { ...form.values, ...values } }, form.values);
};

test('only self-employed businesses can be filled in here', () => {
  expect(formOf({}, 'PERSONAL')).toBeUndefined();
  // The text 'true' isn't the boolean, so it doesn't count as self-employed.
  expect(formOf({ selfEmployed: 'true' })).toBeUndefined();
  expect(() => formOf({}, 'OTHER')).toThrow('入驻资料加载异常，请重试');
});

test('what the backend has on record comes back as it was', () => {
  const stored = {
    customerName: '小陆养生馆',
    certificateNo: '91330106MA2H12345X',
    cardNo: '6222021234',
    legalIdAddress: '杭州',
    legalIdValidTo: 'forever',
    contactMobile: '',
    corporateMobile: '13800000004',
    depositBankProvince: '浙江省',
    depositBankCity: '杭州市',
  };
  // The contact number on record is blank, so the form shows the corporate one, and the body below
  // sends that as `contactMobile`. Spaces in the card number and the label for an unlimited
  // validity exist in the form only.
  const form = formOf(stored) as ReceivingFormData;
  expect(form.values).toMatchObject({
    cardNo: '6222 0212 34',
    legalIdValidTo: '长期有效',
    contactPhone: '13800000004',
  });
  expect(form.region).toBeUndefined();
  expect(receivingDetailsBody(form)).toMatchObject({ ...stored, contactMobile: '13800000004' });
});

test('a draft says nothing of the business, and takes card and phone as people write them', () => {
  const body = draftOf(
    { customerName: '小陆养生馆' },
    { cardNo: '6222 0212 3456', contactPhone: '+86 138-0000-0004', address: ' 体育场路 ' },
  );
  expect(body).toMatchObject({ cardNo: '622202123456', servicePhone: '13800000004', address: '体育场路' });
  expect(body).not.toHaveProperty('customerName');
});

test.each([
  ['none', '', '13900000009@merchant.lanqihui.com'],
  ['one made from the old number', '13800000004@Merchant.lanqihui.com', '13900000009@merchant.lanqihui.com'],
  ['their own', 'lu@example.cn', 'lu@example.cn'],
])('who has %s as e-mail address and changes the phone number', (_, email, expected) => {
  const loaded = { email, contactMobile: '13800000004' };
  // An address made from the old number follows the new one, whatever its upper and lower case; an
  // address of their own stays.
  expect(draftOf(loaded, { contactPhone: '13900000009' }).email).toBe(expected);
});

// Pairs on either side of a limit: a card of 10 digits passes and one of 9 fails, spaces aside; an
// address of 200 characters passes and one of 201 fails. The flag for dates decides whether
// unlimited validity may stand there.
test.each([
  [receivingFieldErrors.bankCard, ['6222 0212 34', '1'.repeat(30)], ['622202123', '6222x02123']],
  [receivingFieldErrors.address, [' 体育场路1 ', '路'.repeat(200)], ['体育场路', '路'.repeat(201)]],
  [receivingFieldErrors.email, [' a@b.cn '], ['', 'a@b', 'a b@c.cn']],
  [(text: string) => receivingFieldErrors.date(text, true), ['长期有效', '2027-01-01'], ['', '2027/1/1']],
  [(text: string) => receivingFieldErrors.date(text, false), ['2027-01-01'], ['长期有效']],
])('what may stand in a row: %o', (errorOf, valid, invalid) => {
  // The second argument of `expect` names the text in the message when a case fails.
  for (const text of valid) expect(errorOf(text), text).toBeUndefined();
  for (const text of invalid) expect(errorOf(text), text).toBeTypeOf('string');
});
