/** Who has an account after every start. */
export const people = [
  {
    phone: '13800000001',
    name: '林晓棠',
    about: 'customer with orders of every kind, most of them with 沈知夏',
    photoUrl: '/demo/media/faces/member-01.webp',
  },
  {
    phone: '13800000002',
    name: '周予安',
    about: 'another customer',
    photoUrl: '/demo/media/faces/member-02.webp',
  },
  {
    phone: '13800000003',
    name: '沈知夏',
    about: 'technician with orders of every kind, may switch to the workbench',
  },
  {
    phone: '13800000004',
    name: '陆时远',
    about: 'has begun to apply as a technician, and can go the whole way',
  },
] as const;

/** The account that such a phone number signs in to. */
export const accountIdOf = ({ phone }: { readonly phone: string }) => `account-${phone}`;

/** Every text message of the demo carries this code. */
export const smsCode = '246810';
