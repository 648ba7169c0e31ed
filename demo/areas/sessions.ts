import { randomUUID } from 'node:crypto';
import type { Context } from 'hono';
import type { AuthTokenResult, SocialLoginApiResult } from '#api/auth-models.ts';
import type { WireOf } from '#api/json/index.ts';
import type { Area, Backend } from '../area.ts';
import { Refusal, succeed } from '../envelope.ts';
import { people, smsCode } from '../people.ts';

export interface DemoAccount {
  readonly id: string;
  readonly name: string;
  phone?: string;
  wechat?: string;
}

/** Every account of the demo has it. */
export const demoPassword = 'lanqi2027';

type Grant = WireOf<typeof AuthTokenResult>;

/** Signing in and staying signed in. */
export const sessions = {
  name: 'sessions',
  open({ api, now }) {
    const accounts: DemoAccount[] = people.map(({ name, phone }, index) => ({
      id: `account-${index + 1}`,
      name,
      phone,
    }));
  },
} satisfies Area;
