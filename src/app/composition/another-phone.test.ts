import { afterAll, beforeAll, expect, test } from 'vitest';
import { backendProvider, customerOrdersApiProvider } from '#api/endpoints.ts';
import { AuthorizedAccessToken, type AuthorizedRunner } from '#core/session/authorized-access-token.ts';
import { afterSales } from '#demo/areas/after-sales.ts';
import { orderStories } from '#demo/areas/order-stories.ts';
import { reviews } from '#demo/areas/reviews.ts';
import { people } from '#demo/people.ts';
import { openWorld, type World } from '#demo/testing/open-world.ts';
import {
  saveApplicationDraft,
  saveReceivingDraft,
} from '#features/onboarding/application/application-changes.ts';
import { savedReceivingFormProvider } from '#features/onboarding/application/saved-receiving-form.ts';
import {
  type CustomerOrderRepository,
  customerOrderRepositoryProvider,
} from '#features/orders/domain/customer-order-repository.ts';
import { applyForRefund, publishReview } from '#features/orders/providers.ts';
import { accountProfileProvider, saveAccountProfile } from '#features/profile/application/account-profile.ts';
import { workerProfileProvider } from '#features/profile/providers.ts';
import {
  saveScheduleDay,
  saveWeeklySchedule,
  workerScheduleProvider,
} from '#features/schedule/application/worker-schedule.ts';
import {
  saveServiceItems,
  workerServiceItemsProvider,
} from '#features/schedule/application/worker-service-items.ts';
import {
  saveTravelPolicy,
  workerCommercialPolicyProvider,
} from '#features/service-area/application/commercial-policy.ts';
import {
  saveServiceArea,
  workerServiceAreaProvider,
} from '#features/service-area/application/service-area.ts';
import {
  type AsyncValue,
  Container,
  override,
  overrideWith,
  type Provider,
} from '#runtime/providers/index.ts';

let world: World;
beforeAll(async () => {
  world = await openWorld();
});
afterAll(() => world.demo.close());

async function turnOn(person: (typeof people)[number]) {
  const accessToken = await world.signIn(person);
  const authorized: AuthorizedRunner = (action) => action(new AuthorizedAccessToken(accessToken, authorized));
  return new Container([
    override(backendProvider, { endpoint: world.endpoint, authorized }),
    overrideWith(
      customerOrderRepositoryProvider,
      (ref) => ref.read(customerOrdersApiProvider) as CustomerOrderRepository,
    ),
  ]);
}

const place = { latitude: 30.2, longitude: 120.1, locationName: '武林广场' };

interface Case<Saved> {
  readonly person?: (typeof people)[number];
  readonly name: string;
  readonly from: Provider<AsyncValue<Saved>>;
  readonly there: (app: Container) => Promise<unknown>;
  readonly here: (app: Container) => Promise<unknown>;
  readonly read: (saved: Saved) => unknown;
  readonly both: unknown;
}
const either = <Saved>(each: Case<Saved>) => each as Case<unknown>;
const inTwoDays = (app: Container) => app.read(workerScheduleProvider).value?.days[2]?.date ?? '';
const changeSlot = (slot: string, isOpen: boolean) => (app: Container) =>
  saveScheduleDay(app, { date: inTwoDays(app), mode: 'custom', touched: { [slot]: isOpen } });

test.each([
  either({
    name: 'an hour that was closed',
    from: workerScheduleProvider,
    there: changeSlot('18:00', false),
    here: changeSlot('08:00', true),
    read: ({ days }) => days[2]?.intervals.map(({ startTime, endTime }) => `${startTime}-${endTime}`),
    both: ['08:00-08:30', '12:00-18:00', '18:30-24:00'],
  }),
  either({
    name: 'other hours of the same weekday',
    from: workerScheduleProvider,
    there: (app) => saveWeeklySchedule(app, { '1 12:00 24:00': false }),
    here: (app) => saveWeeklySchedule(app, { '1 08:00 11:00': true }),
    read: ({ weeklyTemplate }) => weeklyTemplate[0]?.intervals,
    both: [{ startTime: '08:00', endTime: '11:00' }],
  }),
  either({
    name: 'another service',
    from: workerServiceItemsProvider,
    there: (app) => saveServiceItems(app, { head: false }),
    here: (app) => saveServiceItems(app, { sleep: false }),
    read: (items) => items.filter(({ selected }) => selected).map(({ id }) => id),
    both: ['full-body', 'shoulder-neck', 'foot-bath', 'back'],
  }),
  either({
    name: 'the place',
    from: workerServiceAreaProvider,
    there: (app) => saveServiceArea(app, { ...place, serviceRegion: undefined }),
    here: (app) => saveServiceArea(app, { radiusMeters: 8000 }),
    read: ({ locationName, serviceRegion, radiusMeters }) => [locationName, serviceRegion, radiusMeters],
    both: [place.locationName, undefined, 8000],
  }),
  either({
    name: 'the free distance',
    from: workerCommercialPolicyProvider,
    there: (app) => saveTravelPolicy(app, { freeTravelDistanceMeters: 5000 }),
    here: (app) => saveTravelPolicy(app, { supportedTravelModes: ['TRANSIT'] }),
    read: ({ freeTravelDistanceMeters, supportedTravelModes }) => [
      freeTravelDistanceMeters,
      supportedTravelModes,
    ],
    both: [5000, ['TRANSIT']],
  }),
  either({
    name: 'the birthday',
    from: accountProfileProvider,
    there: (app) => saveAccountProfile(app, { birthday: '1994-05-27' }),
    here: (app) => saveAccountProfile(app, { displayName: '小夏' }),
    read: ({ birthday, displayNameChange }) => [birthday, displayNameChange?.proposedDisplayName],
    both: ['1994-05-27', '小夏'],
  }),
  either({
    person: people[3],
    name: 'the introduction of an applicant',
    from: workerProfileProvider,
    there: (app) => saveApplicationDraft(app, { yearsExperience: '3', introduction: '擅长肩颈' }),
    here: (app) => saveApplicationDraft(app, { displayName: '小陆' }),
    read: ({ profile }) => [profile.displayName, profile.introduction],
    both: ['小陆', '擅长肩颈'],
  }),
  either({
    person: people[3],
    name: 'the number of the bank account',
    from: savedReceivingFormProvider,
    there: (app) => saveReceivingDraft(app, { values: { cardNo: '6222 0212 34' } }),
    here: (app) => saveReceivingDraft(app, { values: { address: '体育场路 1 号' } }),
    read: (form) => [form?.values.cardNo, form?.values.address],
    both: ['6222 0212 34', '体育场路 1 号'],
  }),
])(
  '$name, saved on another phone meanwhile, stays as it was saved there',
  async ({ person = people[2], from, there, here, read, both }) => {
    // This one has loaded it before the other changes it.
    const [phone, other] = [await turnOn(person), await turnOn(person)];
    phone.listen(from, () => {});
    await phone.outcome(from);
    await other.outcome(from);
    await there(other);
    // The phone has just left its Wi-Fi.
    world.demo.control.disturb('GET /*/*', { lose: 'request' });
    await here(phone);
    expect(read(await other.refresh(from))).toEqual(both);
    phone.dispose();
    other.dispose();
  },
);

test('a refund that another phone asks for isn’t told as the one that was asked for here', async () => {
  world.demo.control.takeOver();
  const [phone, other] = [await turnOn(people[0]), await turnOn(people[0])];
  const orderId = world.demo.use(orderStories).actions.create({ service: 'back', until: 'complete' });
  const { apply, answer } = world.demo.use(afterSales).actions;
  const plan = (yuan: number) => ({
    reasonCode: 'OTHER',
    reasonText: '',
    requestedRefundAmountCents: yuan * 100,
  });
  const revisedId = apply(orderId, plan(90));
  const ask = (app: Container, yuan: number) =>
    applyForRefund(app, { orderId, revisedId, application: plan(yuan) });
  const hearThatAnotherCounts = () => expect(ask(phone, 80)).rejects.toThrow('这次填写的内容未提交');

  answer(orderId, 'REJECT');
  await ask(other, 10);
  await hearThatAnotherCounts();
  answer(orderId, 'REJECT');
  await ask(phone, 80);
  answer(orderId, 'REJECT');
  await ask(other, 20);
  await hearThatAnotherCounts();
  phone.dispose();
  other.dispose();
});

test('a review that another phone has published isn’t told as the one that was written here', async () => {
  const phone = await turnOn(people[0]);
  const orderId = world.demo.use(orderStories).actions.create({ service: 'back', until: 'complete' });
  world.demo.use(reviews).actions.review(orderId);
  const draft = {
    rating: 1,
    techniqueRating: 1,
    serviceRating: 1,
    tagCodes: [],
    content: '',
    anonymous: true,
  };
  await expect(publishReview(phone, { orderId, draft })).rejects.toThrow('这次填写的内容未提交');
  phone.dispose();
});
