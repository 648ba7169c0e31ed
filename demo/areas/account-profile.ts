import { randomUUID } from 'node:crypto';
import type { AccountProfileModel } from '#api/account-profile-models.ts';
import type { WireOf } from '#api/json/index.ts';
import type { Area } from '../area.ts';
import { Refusal, succeed } from '../envelope.ts';
import { type DemoAccount, sessions } from './sessions.ts';

type Profile = WireOf<typeof AccountProfileModel>;
type Change = NonNullable<Profile['avatarChange']>;

interface Facts {
  gender?: string | null;
  birthday?: string | null;
  avatarChange?: Change & { readonly avatarUrl: string };
  displayNameChange?: Change;
}

const defaultName = '澜栖汇用户';

/** What people say about themselves. A new name or picture waits for its review. */
export const accountProfile = {
  name: 'accountProfile',
  open({ api, site, use }) {
    const { accountOf, accountNamed } = use(sessions);
    const known = new Map<string, Facts>();
    const pictures = new Map<string, File>();

    const factsOf = ({ id }: DemoAccount): Facts => {
      const facts = known.get(id) ?? {};
      known.set(id, facts);
      return facts;
    };
    const describe = (account: DemoAccount): Profile => {
      const { id, name, avatarUrl, phone } = account;
      return { ...factsOf(account), id, displayName: name, avatarUrl, phone };
    };

    api.get('/account/profile', (c) => succeed(c, describe(accountOf(c))));
    api.patch('/account/profile', async (c) => {
      const account = accountOf(c);
      const { displayName, gender, birthday } = await c.req.json();
      const facts = factsOf(account);
      Object.assign(facts, { gender, birthday });
      if ((displayName ?? defaultName) !== account.name) {
        facts.displayNameChange = { id: randomUUID(), status: 'PENDING', proposedDisplayName: displayName };
      }
      return succeed(c, describe(account));
    });
    api.post('/account/profile/avatar', async (c) => {
      const account = accountOf(c);
      const { file } = await c.req.parseBody();
      if (!(file instanceof File)) throw new Refusal(422, 'IMAGE_REQUIRED', '请选择图片');
      const id = randomUUID();
      pictures.set(id, file);
      factsOf(account).avatarChange = { id, status: 'PENDING', avatarUrl: `/demo/media/avatars/${id}` };
      return succeed(c, describe(account));
    });
    site.get('/demo/media/avatars/:id', async (c) => {
      const picture = pictures.get(c.req.param('id'));
      if (!picture) throw new Refusal(404, 'NOT_FOUND', '图片不存在');
      return c.body(await picture.arrayBuffer(), 200, { 'Content-Type': picture.type });
    });

    const review = (accountId: string, rejectionReason?: string) => {
      const account = accountNamed(accountId);
      if (!account) throw new Error(`There is no account ${accountId}`);
      const facts = factsOf(account);
      const { avatarChange, displayNameChange } = facts;
      const verdict = rejectionReason ? { status: 'REJECTED', rejectionReason } : { status: 'APPROVED' };
      if (displayNameChange?.status === 'PENDING') {
        if (!rejectionReason) account.name = displayNameChange.proposedDisplayName ?? defaultName;
        facts.displayNameChange = { ...displayNameChange, ...verdict };
      }
      if (avatarChange?.status === 'PENDING') {
        if (!rejectionReason) account.avatarUrl = avatarChange.avatarUrl;
        facts.avatarChange = { ...avatarChange, ...verdict };
      }
    };
    return {
      actions: {
        /** The platform has looked at the new name and picture. */
        approve: (accountId: string) => review(accountId),
        reject: (accountId: string, reason = '内容不符合平台规范') => review(accountId, reason),
      },
    };
  },
} satisfies Area;
