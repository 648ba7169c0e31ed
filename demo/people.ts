/** Who has an account after every start. */
export const people = [
  { phone: '13800000001', name: '林晓棠', about: 'customer with orders, chats and coupons' },
  { phone: '13800000002', name: '周予安', about: 'customer who has just signed up' },
  { phone: '13800000003', name: '沈知夏', about: 'technician with a full workbench' },
  { phone: '13800000004', name: '陆时远', about: 'applicant who wants to become a technician' },
] as const;

/** Every text message of the demo carries this code. */
export const smsCode = '246810';
