import { randomUUID } from 'node:crypto';
import type { Context } from 'hono';
import type {
  AccountCancellationEligibility,
  AuthTokenResult,
  LoginProviderAvailability,
  SendCodeResult,
} from '#api/auth-models.ts';
import type { WireOf } from '#api/json/index.ts';
import type { Area } from '../area.ts';
import { Refusal, succeed } from '../envelope.ts';
import { people, smsCode } from '../people.ts';
import { accountIdIn, TokenBook } from '../token-book.ts';

type Providers = WireOf<typeof LoginProviderAvailability>;
type SentCode = WireOf<typeof SendCodeResult>;
type Session = WireOf<typeof AuthTokenResult>;

export interface DemoAccount {
  readonly id: string;
  readonly name: string;
  readonly phone?: string;
}

/** Every account of the demo has it. */
export const demoPassword = 'lanqi2027';

const codeLifetimeSeconds = 300;

/** Signing in, staying signed in and signing out. Other areas ask here whose request they answer. */
export const sessions = {
  name: 'sessions',
  open({ api, now }) {
    const tokens = new TokenBook(now);
    const accounts = new Map<string, DemoAccount>();
    const codesGoodUntil = new Map<string, number>();

    const register = (name: string, phone?: string) => {
      const account = { id: `account-${phone ?? randomUUID()}`, name, phone };
      accounts.set(account.id, account);
      return account;
    };
    for (const { name, phone } of people) register(name, phone);

    /** Whoever comes with a new number has an account from then on. */
    const accountWith = (phone: string) => accounts.get(`account-${phone}`) ?? register('澜栖汇用户', phone);

    const accountWithCode = (phone: string, code: string) => {
      const isInTime = (codesGoodUntil.get(phone) ?? 0) > now().getTime();
      if (code !== smsCode) throw new Refusal(400, 'SMS_CODE_INVALID', '验证码错误，请重新输入');
      if (!isInTime) throw new Refusal(400, 'SMS_CODE_EXPIRED', '验证码已过期，请重新获取');
      codesGoodUntil.delete(phone);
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

    const sessionOf = (account: DemoAccount, granted = tokens.issue(account.id)): Session => ({
      ...granted,
      tokenType: 'Bearer',
      account: { id: account.id, roles: ['CUSTOMER'] },
    });

    api.get('/public/auth/providers', (c) =>
      succeed(c, { carrier: true, sms: true, wechat: true } satisfies Providers),
    );

    api.post('/public/auth/phone/send-code', async (c) => {
      const { phone } = await c.req.json();
      codesGoodUntil.set(phone, now().getTime() + codeLifetimeSeconds * 1000);
      return succeed(c, { expiresIn: codeLifetimeSeconds, resendAfter: 60 } satisfies SentCode);
    });

    api.post('/public/auth/phone/login', async (c) => {
      const { phone, code } = await c.req.json();
      return succeed(c, sessionOf(accountWithCode(phone, code)));
    });

    api.post('/public/auth/phone/one-click-login', async (c) => {
      const { token } = await c.req.json();
      return succeed(c, sessionOf(accountWithSim(token)));
    });

    api.post('/public/auth/password/login', async (c) => {
      const { phone, password } = await c.req.json();
      const account = accounts.get(`account-${phone}`);
      if (account && password === demoPassword) return succeed(c, sessionOf(account));
      throw new Refusal(400, 'PASSWORD_INVALID', '手机号或密码错误');
    });

    api.post('/public/auth/refresh', async (c) => {
      const { refreshToken, refreshRequestId } = await c.req.json();
      const account = accounts.get(accountIdIn(refreshToken));
      const granted = account && tokens.refresh(refreshToken, refreshRequestId);
      if (granted) return succeed(c, sessionOf(account, granted));
      throw new Refusal(401, 'REFRESH_TOKEN_INVALID', '登录状态已失效，请重新登录');
    });

    api.post('/account/logout', (c) => {
      tokens.endSignIn(bearerToken(c));
      return c.body(null, 204);
    });

    api.get('/account/cancellation/eligibility', (c) => {
      accountOf(c);
      return succeed(c, { eligible: true } satisfies WireOf<typeof AccountCancellationEligibility>);
    });

    return {
      accountOf,
      accountOfToken,
      accountWithCode,
      accountWithSim,
      register,
      sessionOf,
      actions: {
        /** Tokens granted from now on live this long. */
        setTokenLifetime: (seconds: number) => {
          tokens.lifetimeSeconds = seconds;
        },
        expireAccessTokens: () => tokens.expireAccess(),
      },
    };
  },
} satisfies Area;

const bearerToken = (c: Context) => c.req.header('authorization')?.replace(/^Bearer /, '') ?? '';
