/*
 * Keeps in memory, for each recipient, the moment until which a sent code counts. `send` has to
 * come before `redeem`; both read the injected clock, so moving it on lets a code run out.
 */
import type { SendCodeResult } from '#api/auth-models.ts';
import type { WireOf } from '#api/json/index.ts';
import { Refusal } from './envelope.ts';
import { smsCode } from './people.ts';

const lifetimeSeconds = 300;

/** Which codes are good: each one once, and for five minutes after it was sent. */
export class CodeBook {
  readonly #now: () => Date;
  readonly #goodUntil = new Map<string, number>();

  constructor(now: () => Date) {
    this.#now = now;
  }

  send(recipient: string): WireOf<typeof SendCodeResult> {
    this.#goodUntil.set(recipient, this.#now().getTime() + lifetimeSeconds * 1000);
    return { expiresIn: lifetimeSeconds, resendAfter: 60 };
  }

  redeem(recipient: string, code: string) {
    // A recipient without an entry gets 0 and so counts as too late.
    const isInTime = (this.#goodUntil.get(recipient) ?? 0) > this.#now().getTime();
    // A wrong code leaves the entry in place, so another try can still succeed.
    if (code !== smsCode) throw new Refusal(400, 'OTP_INVALID', '验证码错误，请重新输入');
    if (!isInTime) throw new Refusal(400, 'OTP_EXPIRED', '验证码已过期，请重新获取');
    this.#goodUntil.delete(recipient);
  }
}
