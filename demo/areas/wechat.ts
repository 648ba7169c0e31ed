/*
 * Signs in whoever's code already belongs to an account, and gives others a ticket that stands for
 * their code. Three routes take such a ticket and differ only in how they find the account: by
 * phone and code, by SIM token, or by registering a new one. All of them end in bind, which ties
 * the code to the account, so that the next login with it succeeds directly.
 */
import { randomUUID } from 'node:crypto';
import type { SocialLoginApiResult } from '#api/auth-models.ts';
import type { WireOf } from '#api/json/index.ts';
import type { Area } from '../area.ts';
import { Refusal, succeed } from '../envelope.ts';
import { type DemoAccount, sessions } from './sessions.ts';

type SignInAnswer = WireOf<typeof SocialLoginApiResult>;

/** Signing in with WeChat. Who comes for the first time binds a phone number, or goes on without one. */
export const wechat: Area = {
  name: 'wechat',
  open({ api, use }) {
    const { accountWhere, accountWithCode, accountWithSim, register, signIn } = use(sessions);
    // From ticket to the code it was given out for, so the client needn't send the code again.
    const tickets = new Map<string, string>();

    api.post('/public/auth/wechat/login', async (c) => {
      // A real code would be good once; here it simply names the person.
      const { code, ...client } = await c.req.json();
      const account = accountWhere(({ wechatCode }) => wechatCode === code);
      if (account) {
        return succeed(c, {
          status: 'AUTHENTICATED',
          session: signIn(account, client),
        } satisfies SignInAnswer);
      }
      const bindingTicket = randomUUID();
      tickets.set(bindingTicket, code);
      return succeed(c, {
        status: 'PHONE_BIND_REQUIRED',
        bindingTicket,
        expiresIn: 600,
      } satisfies SignInAnswer);
    });

    // The account is found through a callback so that the ticket is tested first: with an unknown
    // one, nobody gets registered.
    const bind = (ticket: string, client: object, findAccount: () => DemoAccount) => {
      const person = tickets.get(ticket);
      if (!person) throw new Refusal(400, 'SOCIAL_LOGIN_BINDING_TICKET_INVALID', '绑定已过期，请重新登录');
      const account = findAccount();
      // Used up only after the account was found. If findAccount throws, say for a mistyped code,
      // the same ticket works for another try.
      tickets.delete(ticket);
      account.wechatCode = person;
      return signIn(account, client);
    };

    api.post('/public/auth/wechat/bind-phone', async (c) => {
      const { bindingTicket, phone, code, ...client } = await c.req.json();
      return succeed(
        c,
        bind(bindingTicket, client, () => accountWithCode(phone, code)),
      );
    });

    api.post('/public/auth/wechat/bind-carrier-phone', async (c) => {
      const { bindingTicket, token, ...client } = await c.req.json();
      return succeed(
        c,
        bind(bindingTicket, client, () => accountWithSim(token)),
      );
    });

    api.post('/public/auth/wechat/continue', async (c) => {
      const { bindingTicket, ...client } = await c.req.json();
      return succeed(
        c,
        bind(bindingTicket, client, () => register('微信用户')),
      );
    });
    return {};
  },
};
