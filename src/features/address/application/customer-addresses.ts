import type { CustomerAddressBody, CustomerAddressModel } from '#api/customer-addresses-models.ts';
import { customerAddressRepositoryProvider } from '#api/endpoints.ts';
import { command, lane, provider, type Ref } from '#runtime/providers/index.ts';
import { answeredRecord, showAnswer } from '#shared/application/answered-record.ts';
import { retained } from '#shared/application/retained.ts';

type CustomerAddresses = readonly CustomerAddressModel[];

/** Called with each list as soon as it has loaded, to bring copies of an address up to date. */
export const addressListListenerProvider = provider<(addresses: CustomerAddresses) => void>(
  'addressListListener',
  () => () => {},
);

/** The signed-in customer's saved addresses, in the backend's order. */
export const customerAddressesProvider = answeredRecord('customerAddresses', async (ref) => {
  const addresses: CustomerAddresses = await retained(ref, addressesAtBackend(ref));
  if (ref.alive) ref.read(addressListListenerProvider)(addresses);
  return addresses;
});

const addressesAtBackend = (ref: Ref) => ref.read(customerAddressRepositoryProvider).list();

/** One change of the list at a time. */
export const addressChanges = lane<CustomerAddresses>('addressChanges');

const changesList = {
  lane: addressChanges,
  renew: (ref: Ref) => ref.refresh(customerAddressesProvider),
};

interface AddressDraft {
  /** Of the address that it changes; a new one has none yet. */
  readonly id?: string | undefined;
  readonly body: CustomerAddressBody;
  /** What the form of a new one has sent before: if that has arrived after all, it is corrected and not made twice. */
  readonly sentBefore?: readonly CustomerAddressBody[];
  /** The ids of all that were there before it has sent anything. They may say the same, and stay as they are. */
  readonly others?: readonly string[] | undefined;
}

/** Whether the form changes this address, or may have made it. */
const isOwn = ({ id, others = [] }: AddressDraft, address: CustomerAddressModel) =>
  id === undefined ? !others.includes(address.id) : address.id === id;

export const saveAddress = command('saveAddress', {
  ...changesList,
  separate: true,
  async send(ref, draft: AddressDraft) {
    const { id, body, sentBefore = [] } = draft;
    const addresses = ref.read(customerAddressRepositoryProvider);
    const there = sentBefore.length > 0 ? await addressesAtBackend(ref) : [];
    const made = there.find(
      (address) => isOwn(draft, address) && sentBefore.some((sent) => says(address, sent)),
    );
    const changedId = id ?? made?.id;
    return changedId === undefined ? addresses.create(body) : addresses.update(changedId, body);
  },
  wish: ({ id, body }) => [id, body],
  find: async (ref, draft) =>
    (await addressesAtBackend(ref)).find((address) => isOwn(draft, address) && says(address, draft.body)),
  tellsElsewhere: '地址可能未保存，请返回查看',
  /** It can be chosen at once, however long the list takes to load again. */
  renew(ref, _, saved) {
    const { value: known } = ref.read(customerAddressesProvider);
    if (saved && known) void showAnswer(ref, customerAddressesProvider, withSaved(known, saved));
    return ref.refresh(customerAddressesProvider);
  },
});

const withSaved = (addresses: CustomerAddresses, saved: CustomerAddressModel) =>
  addresses.some(({ id }) => id === saved.id)
    ? addresses.map((address) => (address.id === saved.id ? saved : address))
    : [...addresses, saved];

/**
 * What is saved of a form: only what somebody has changed in it, and the rest as the newest copy of the address has it. All
 * that says where it is belongs together. What was set back counts as changed if something else was `sentBefore`: only
 * the answer may have got lost.
 */
export function withChanges(
  newest: CustomerAddressModel,
  opened: CustomerAddressModel,
  body: CustomerAddressBody,
  sentBefore: readonly CustomerAddressBody[] = [],
): CustomerAddressBody {
  const { contactName, contactGender, contactPhone, label, ...place } = body;
  const parts = [{ contactName }, { contactGender }, { contactPhone }, { label }, place];
  const untouched = parts
    .filter((part) => [opened, ...sentBefore].every((known) => says(known, part)))
    .flatMap(Object.keys);
  return Object.assign(
    { ...body },
    ...untouched.map((name) => ({ [name]: newest[name as keyof CustomerAddressBody] ?? null })),
  );
}

const says = (address: CustomerAddressBody | CustomerAddressModel, body: Partial<CustomerAddressBody>) =>
  (Object.keys(body) as (keyof CustomerAddressBody)[]).every(
    (name) => (address[name] ?? null) === (body[name] ?? null),
  );

export const removeAddress = command('removeAddress', {
  ...changesList,
  send: (ref, id: string) => ref.read(customerAddressRepositoryProvider).remove(id),
  find: async (ref, id) => (await addressesAtBackend(ref)).every((address) => address.id !== id),
  tellsElsewhere: '地址可能未删除，请返回查看',
  pending: (addresses, id) => addresses.filter((address) => address.id !== id),
});

export const setDefaultAddress = command('setDefaultAddress', {
  ...changesList,
  send: (ref, id: string) => ref.read(customerAddressRepositoryProvider).setDefault(id),
  find: 'again',
  tellsElsewhere: false,
  pending: (addresses, id) => addresses.map((address) => ({ ...address, isDefault: address.id === id })),
});
