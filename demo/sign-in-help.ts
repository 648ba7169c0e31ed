import { demoPassword } from './areas/sessions.ts';
import { people, smsCode } from './people.ts';
import { technicians } from './world/technicians.ts';

/** What whoever starts the demo has to know, for the terminal and beside the app. */
export const signInHelp = {
  how: `Sign in by text message (the code is always ${smsCode}) or by password (${demoPassword}):`,
  accounts: [...people, { phone: technicians[0]?.phone, name: 'and up', about: 'the other technicians' }].map(
    (account) => ({
      photoUrl: technicians.find(({ phone }) => phone === account.phone)?.photoUrl,
      ...account,
    }),
  ),
};
