/*
 * A whole feature: customers name somebody to call in an emergency. Nothing of it exists. It is here to be copied, piece by
 * piece, and the compiler keeps it true. Each piece says in which file it would stand.
 */

import type { Page } from '@playwright/test';
import type { SignedIn } from '#api/deferred-endpoint.ts';
import { type AccessToken, Endpoint, path } from '#api/endpoint.ts';
import { type ModelOf, record, text, type WireOf, withDefault } from '#api/json/index.ts';
import { callsOf, token } from '#api/testing/record-requests.ts';
import { isValidChineseMainlandPhone, normalizeChineseMainlandPhone } from '#core/input/number-rules.ts';
import type { Area } from '#demo/area.ts';
import { sessions } from '#demo/areas/sessions.ts';
import { succeed } from '#demo/envelope.ts';
import type { Demo } from '#demo/start-demo.ts';
import { type Navigator, useRoute } from '#runtime/navigation/index.ts';
import { asyncProvider, command, type PlainProvider, useProviders } from '#runtime/providers/index.ts';
import { useLoadedAnew, useTouched } from '#shared/application/touched.ts';
import { CorvaneAppBar } from '#shared/ui/bars/corvane-app-bar.tsx';
import { CorvaneBottomButton } from '#shared/ui/bars/corvane-bottom-action-bar.tsx';
import { CorvanePage } from '#shared/ui/bars/corvane-page.tsx';
import { useAction } from '#shared/ui/buttons/use-action.ts';
import { CorvaneForm } from '#shared/ui/forms/corvane-form.tsx';
import { CorvaneFormInputCell } from '#shared/ui/forms/corvane-form-input-cell.tsx';
import { chineseMainlandPhoneFormatter } from '#shared/ui/forms/input-formatter.ts';
import { useCorvaneForm } from '#shared/ui/forms/use-corvane-form.ts';
import { CorvanePickerField } from '#shared/ui/pickers/corvane-picker-field.tsx';
import { showCorvaneOptionPicker } from '#shared/ui/pickers/show-corvane-option-picker.tsx';
import { LoadedPage } from '#shared/ui/states/loaded-page.tsx';
import { CorvaneDividedRows } from '#shared/ui/surfaces/corvane-divided-rows.tsx';
import { CorvaneSurfaceCard } from '#shared/ui/surfaces/corvane-surface-card.tsx';
import { CorvaneToast } from '#shared/ui/toast/corvane-toast.ts';
import { failureToast } from '#shared/ui/toast/failure-toast.ts';
import type { Step } from '../src/app/composition/testing/step.ts';
import { expect } from '../tests/fixtures.ts';
import { on, openTab, press } from '../tests/steps.ts';

/* src/api/emergency-contact-models.ts: what the backend answers. */

export const EmergencyContactModel = record({
  phone: withDefault(text, ''),
  /** `FAMILY` or `FRIEND`. */
  relation: withDefault(text, ''),
});
export type EmergencyContactModel = ModelOf<typeof EmergencyContactModel>;

/* src/api/emergency-contact-api.ts: the operations. */

export class EmergencyContactApi extends Endpoint {
  get(accessToken: AccessToken) {
    return this.call('GET', path`/customer/emergency-contact`, EmergencyContactModel, { accessToken });
  }

  save(accessToken: AccessToken, contact: EmergencyContactModel) {
    return this.call('PUT', path`/customer/emergency-contact`, EmergencyContactModel, {
      accessToken,
      body: { ...contact },
    });
  }
}

/*
 * src/api/endpoints.ts: how features call them.
 *
 * export const emergencyContactRepositoryProvider = signedIn(
 *   'EmergencyContactRepository',
 *   async () => (await import('./emergency-contact-api.ts')).EmergencyContactApi,
 * );
 */
declare const emergencyContactRepositoryProvider: PlainProvider<SignedIn<EmergencyContactApi>>;

/* src/api/testing/account-calls.ts: an example of each. `npx vitest run src/api/operations.test.ts` records its request. */

export const calls = callsOf(EmergencyContactApi, {
  get: (api) => api.get(token),
  save: (api) => api.save(token, { phone: '13800000000', relation: 'FAMILY' }),
});

/* src/features/…/application/emergency-contact.ts: what is loaded, and what people change. */

export const emergencyContactProvider = asyncProvider('emergencyContact', (ref) =>
  ref.watch(emergencyContactRepositoryProvider).get(),
);

export const saveEmergencyContact = command('saveEmergencyContact', {
  send: (ref, contact: EmergencyContactModel) => ref.read(emergencyContactRepositoryProvider).save(contact),
  // Sending it twice does no harm. Where it does, this looks whether it has arrived.
  find: 'again',
  // Whoever has left the page by then reads this.
  tellsElsewhere: '紧急联系人可能未保存，请返回查看',
  renew: (ref) => ref.renew(emergencyContactProvider),
});

/* src/app/composition/testing/customer-steps.ts: tests lose its request and its answer. */

export const step: Step = {
  command: saveEmergencyContact,
  request: 'PUT /customer/emergency-contact',
  run: (app) => saveEmergencyContact(app, { phone: '13800000099', relation: 'FAMILY' }),
  times: async (app) => Number((await app.refresh(emergencyContactProvider)).phone === '13800000099'),
  mayRepeat: true,
};

/* src/features/…/presentation/emergency-contact-page.tsx, with its .module.css: `.page { padding: 12px; }` */

declare const styles: CSSModuleClasses;

const title = '紧急联系人';
const relations = [
  { value: 'FAMILY', label: '家人' },
  { value: 'FRIEND', label: '朋友' },
] as const;

export function EmergencyContactPage() {
  // Another phone may have changed it since it was loaded. Without a form this isn't needed.
  useLoadedAnew(emergencyContactProvider);
  return (
    <LoadedPage title={title} from={emergencyContactProvider} failure="紧急联系人加载失败">
      {(contact) => <ContactForm saved={contact} />}
    </LoadedPage>
  );
}

function ContactForm({ saved }: { saved: EmergencyContactModel }) {
  const providers = useProviders();
  const route = useRoute();
  const form = useCorvaneForm();
  const { content, touch } = useTouched(saved);
  const save = useAction(async () => {
    if (!form.validate()) return;
    const phone = normalizeChineseMainlandPhone(content.phone);
    await saveEmergencyContact(providers, { ...content, phone });
    if (route.close()) CorvaneToast.success('紧急联系人已保存');
  }, failureToast('保存失败'));
  const chooseRelation = async () => {
    const relation = await showCorvaneOptionPicker(route, {
      title: '选择关系',
      options: relations,
      value: content.relation,
    });
    if (relation) touch({ relation });
  };
  return (
    <CorvanePage
      appBar={<CorvaneAppBar title={title} />}
      className={styles.page}
      bottomBar={<CorvaneBottomButton label="保存" loading={save.isBusy} onPressed={save.run} />}
    >
      <CorvaneForm form={form} isSaving={save.isBusy}>
        <CorvaneSurfaceCard>
          <CorvaneDividedRows>
            <CorvaneFormInputCell
              label="手机号"
              hint="请输入手机号"
              keyboardType="phone"
              formatters={[chineseMainlandPhoneFormatter]}
              value={content.phone}
              onChanged={(phone) => touch({ phone })}
              validator={(text) => (isValidChineseMainlandPhone(text) ? undefined : '请输入11位有效手机号')}
            />
            <CorvanePickerField
              label="关系"
              placeholder="请选择"
              value={relations.find(({ value }) => value === content.relation)?.label}
              onTap={() => void chooseRelation()}
            />
          </CorvaneDividedRows>
        </CorvaneSurfaceCard>
      </CorvaneForm>
    </CorvanePage>
  );
}

/*
 * src/features/…/routes.ts: opens the page. Its code loads with the first tap.
 *
 * import { lazyPage, type Navigator } from '#runtime/navigation/index.ts';
 *
 * const emergencyContactPage = lazyPage(() =>
 *   import('./presentation/emergency-contact-page.tsx').then((module) => module.EmergencyContactPage),
 * );
 *
 * Where there are many, the page takes an id, `emergencyContactPage({ id })`, and loads one of
 * `family((id: string) => asyncProvider('emergencyContact', (ref) => ref.watch(…).get(id)))`.
 */
declare const emergencyContactPage: () => React.ReactNode;

export const openEmergencyContact = (navigator: Navigator) =>
  navigator.push(emergencyContactPage(), { name: 'emergencyContact' });

/*
 * demo/areas/emergency-contacts.ts: the demo backend, which lists it in demo/areas.ts. `open` also gets the backend's clock,
 * `now()`. It refuses by `throw new Refusal(404, 'CONTACT_NOT_FOUND', '联系人不存在')`.
 */

type Contact = WireOf<typeof EmergencyContactModel>;

export const emergencyContacts = {
  name: 'emergencyContacts',
  open({ api, use }) {
    const { accountOf } = use(sessions);
    const contacts = new Map<string, Contact>();
    api.get('/customer/emergency-contact', (c) => succeed(c, contacts.get(accountOf(c).id) ?? {}));
    api.put('/customer/emergency-contact', async (c) => {
      const contact: Contact = await c.req.json();
      contacts.set(accountOf(c).id, contact);
      return succeed(c, contact);
    });
    return {};
  },
} satisfies Area;

/* tests/profile.spec.ts: test('an emergency contact is saved, unless its number is wrong', … */

export async function flow(page: Page, demo: Demo) {
  await openTab(page, '我的');
  await press(page, title);
  const form = on(page, 'emergencyContact');
  await form.getByRole('textbox', { name: '手机号' }).fill('12345');
  await press(page, '保存');
  await expect(form.getByText('请输入11位有效手机号')).toBeVisible();
  await form.getByRole('textbox', { name: '手机号' }).fill('13800000099');
  // Choices are wheels.
  await form.getByRole('button', { name: /^关系/ }).click();
  await page.getByRole('spinbutton').press('ArrowDown');
  await press(page, '确认');
  demo.control.disturb('PUT /customer/emergency-contact', { lose: 'answer' });
  await press(page, '保存');
  await expect(page.getByText('紧急联系人已保存')).toBeVisible();
}
