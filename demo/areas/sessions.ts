import { randomUUID } from 'node:crypto';
import type { Context } from 'hono';
import type { AuthTokenResult, LoginProviderAvailability } from '#api/auth-models.ts';
import type { WireOf } from '#api/json/index.ts';
import type { Area } from '../area.ts';
import { CodeBook } from '../code-book.ts';
import { Refusal, succeed } from '../envelope.ts';
import { accountIdOf, people } from '../people.ts';
import { accountIdIn, TokenBook, type Tokens } from '../token-book.ts';

type Providers = WireOf<typeof LoginProviderAvailability>;
type Session = WireOf<typeof AuthTokenResult>;

export interface DemoAccount {
  readonly id: string;
  name: string;
  avatarUrl?: string;
  phone?: string;
  email?: string;
  /** Names the person's WeChat account. */
  wechatCode?: string;
  password: string;
  cancellationRequestedAt?: Date;
}

/** Every account of the demo has it at first. */
export const demoPassword = 'lanqi2027';

/** Signing in, staying signed in and signing out. Other areas ask here whose request they answer. */
export const sessions = {
  name: 'sessions',
  open({ api, now }) {
    const tokens = new TokenBook(now);
    const accounts = new Map<string, DemoAccount>();
    const codes = new CodeBook(now);

    const register = (name: string, phone?: string) => {
      const usualId = phone && accountIdOf({ phone });
      // The number may have belonged to somebody who has another one now.
      const id = usualId && !accounts.has(usualId) ? usualId : `account-${randomUUID()}`;
      const account: DemoAccount = { id, name, phone, password: demoPassword };
      accounts.set(account.id, account);
      return account;
    };
    for (const person of people) {
      const account = register(person.name, person.phone);
      if ('photoUrl' in person) account.avatarUrl = person.photoUrl;
    }

    const accountWhere = (isMeant: (account: DemoAccount) => boolean) => [...accounts.values()].find(isMeant);

    /** Whoever comes with a new number has an account from then on. */
    const accountWith = (phone: string) =>
      accountWhere((account) => account.phone === phone) ?? register('澜栖汇用户', phone);

    const accountWithCode = (phone: string, code: string) => {
      codes.redeem(phone, code);
      return accountWith(phone);
    };

    /** The browser's stand-in for the carrier knows one SIM card: the first person's. */
    const accountWithSim = (carrierToken: string) => {
      if (carrierToken === 'browser-carrier-token') return accountWith(people[0].phone);
      throw new Refusal(400, 'CARRIER_TOKEN_INVALID', '一键登录失败，请使用验证码登录');
    };

    const accountOfToken = (accessToken: unknown) =>
      accounts.get(tokens.accountId(String(accessToken)) ?? '');

    const accountOf = (c: Context) => {
      const account = accountOfToken(bearerToken(c));
      if (!account) throw new Refusal(401, 'ACCESS_TOKEN_INVALID', '登录状态已过期');
      return account;
    };

    const session = (account: DemoAccount, granted: Tokens): Session => ({
      ...granted,
      tokenType: 'Bearer',
      account: { id: account.id, roles: ['CUSTOMER'] },
    });

    /** Says what became of the code that a friend gave. */
    let bindInviter: ((account: DemoAccount, code: string) => string) | undefined;

    /** Whoever signs in takes back the cancellation of their account. */
    const signIn = (account: DemoAccount, { inviterCode }: { readonly inviterCode?: string }): Session => {
      const cancellationRevoked = account.cancellationRequestedAt !== undefined;
      account.cancellationRequestedAt = undefined;
      const status = inviterCode ? bindInviter?.(account, inviterCode) : undefined;
      return {
        ...session(account, tokens.issue(account.id)),
        cancellationRevoked,
        invitationBinding: status ? { status } : undefined,
      };
    };

    const endSignIn = (c: Context) => tokens.endSignIn(bearerToken(c));
    const endSignInsOf = ({ id }: DemoAccount) => tokens.endSignInsOf(id);

    api.get('/public/auth/providers', (c) =>
      succeed(c, { carrier: true, sms: true, wechat: true } satisfies Providers),
    );

    api.post('/public/auth/phone/send-code', async (c) => {
      const { phone } = await c.req.json();
      return succeed(c, codes.send(phone));
    });

    api.post('/public/auth/phone/login', async (c) => {
      const { phone, code, ...client } = await c.req.json();
      return succeed(c, signIn(accountWithCode(phone, code), client));
    });

    api.post('/public/auth/phone/one-click-login', async (c) => {
      const { token, ...client } = await c.req.json();
      return succeed(c, signIn(accountWithSim(token), client));
    });

    api.post('/public/auth/password/login', async (c) => {
      const { phone, password, ...client } = await c.req.json();
      const account = accountWhere((candidate) => candidate.phone === phone);
      if (account && account.password === password) return succeed(c, signIn(account, client));
      throw new Refusal(400, 'ACCOUNT_CREDENTIALS_INVALID', '手机号或密码错误');
    });

    api.post('/public/auth/refresh', async (c) => {
      const { refreshToken, refreshRequestId } = await c.req.json();
      const account = accounts.get(accountIdIn(refreshToken));
      const granted = account && tokens.refresh(refreshToken, refreshRequestId);
      if (granted) return succeed(c, session(account, granted));
      throw new Refusal(401, 'REFRESH_TOKEN_INVALID', '登录状态已失效，请重新登录');
    });

    api.post('/account/logout', (c) => {
      endSignIn(c);
      return c.body(null, 204);
    });

    return {
      accountOf,
      accountOfToken,
      accountWith,
      accountWithCode,
      accountWithSim,
      accountNamed: (id: string) => accounts.get(id),
      accountWhere,
      endSignInsOf,
      register,
      onInvitation: (bind: typeof bindInviter) => {
        bindInviter = bind;
      },
      signIn,
      actions: {
        /** Tokens granted from now on live this long. */
        setTokenLifetime: (seconds: number) => {
          tokens.lifetimeSeconds = seconds;
        },
        expireAccessTokens: () => tokens.expireAccess(),
        /** As a new password does that the person has set on another device. */
        endSignIns: (person: { readonly phone: string }) => tokens.endSignInsOf(accountIdOf(person)),
      },
    };
  },
} satisfies Area;

const bearerToken = (c: Context) => c.req.header('authorization')?.replace(/^Bearer /, '') ?? '';
