import { randomUUID } from 'node:crypto';
import type { Context } from 'hono';
import type { AccountBindings } from '#api/account-bindings-models.ts';
import type { WireOf } from '#api/json/index.ts';
import type { Area } from '../area.ts';
import { CodeBook } from '../code-book.ts';
import { Refusal, succeed } from '../envelope.ts';
import { sessions } from './sessions.ts';

const minutesForNewPhone = 10;

/** By what else a person is known: phone number, e-mail address and WeChat. */
export const accountBindings: Area = {
  name: 'accountBindings',
  open({ api, now, use }) {
    const { accountOf, accountWhere } = use(sessions);
    const codes = new CodeBook(now);
    /** Whoever has proven their old number may name a new one for a while. */
    const tickets = new Map<string, { readonly accountId: string; readonly goodUntil: number }>();

    const expectFree = (key: 'phone' | 'email' | 'wechatCode', value: string, what: string) => {
      if (accountWhere((account) => account[key] === value)) {
        throw new Refusal(409, 'ACCOUNT_BINDING_TAKEN', `该${what}已绑定其他账号`);
      }
    };
    const expectTicket = (c: Context, ticket: string) => {
      const known = tickets.get(ticket);
      if (known?.accountId !== accountOf(c).id || known.goodUntil <= now().getTime()) {
        throw new Refusal(409, 'PHONE_CHANGE_TICKET_EXPIRED', '验证已过期，请重新验证当前手机号');
      }
    };

    api.get('/account/bindings', (c) => {
      const { phone, email, wechatCode } = accountOf(c);
      return succeed(c, {
        phone,
        email,
        emailEnabled: true,
        wechat: { bound: wechatCode !== undefined, enabled: true },
        apple: { bound: false, enabled: false },
      } satisfies WireOf<typeof AccountBindings>);
    });
    api.post('/account/bindings/wechat', async (c) => {
      const { code } = await c.req.json();
      expectFree('wechatCode', code, '微信');
      accountOf(c).wechatCode = code;
      return succeed(c, {});
    });
    api.post('/account/email/send-code', async (c) => {
      accountOf(c);
      const { email } = await c.req.json();
      expectFree('email', email, '邮箱');
      return succeed(c, codes.send(email));
    });
    api.post('/account/email/bind', async (c) => {
      const { email, code } = await c.req.json();
      codes.redeem(email, code);
      accountOf(c).email = email;
      return succeed(c, {});
    });

    api.post('/account/phone/send-code', async (c) => {
      accountOf(c);
      const { phone } = await c.req.json();
      expectFree('phone', phone, '手机号');
      return succeed(c, codes.send(phone));
    });
    api.post('/account/phone/bind', async (c) => {
      const { phone, code } = await c.req.json();
      codes.redeem(phone, code);
      accountOf(c).phone = phone;
      return succeed(c, {});
    });

    api.post('/account/phone/change/send-current-code', (c) =>
      succeed(c, codes.send(accountOf(c).phone ?? '')),
    );
    api.post('/account/phone/change/verify-current', async (c) => {
      const { id, phone = '' } = accountOf(c);
      codes.redeem(phone, (await c.req.json()).code);
      const ticket = randomUUID();
      tickets.set(ticket, { accountId: id, goodUntil: now().getTime() + minutesForNewPhone * 60_000 });
      return succeed(c, { ticket });
    });
    api.post('/account/phone/change/send-new-code', async (c) => {
      const { ticket, phone } = await c.req.json();
      expectTicket(c, ticket);
      expectFree('phone', phone, '手机号');
      return succeed(c, codes.send(phone));
    });
    api.post('/account/phone/change', async (c) => {
      const { ticket, phone, code } = await c.req.json();
      expectTicket(c, ticket);
      codes.redeem(phone, code);
      tickets.delete(ticket);
      accountOf(c).phone = phone;
      return succeed(c, {});
    });
    return {};
  },
};
