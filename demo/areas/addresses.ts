import { randomUUID } from 'node:crypto';
import type { Context } from 'hono';
import type { CustomerAddressBody, CustomerAddressModel } from '#api/customer-addresses-models.ts';
import type { WireOf } from '#api/json/index.ts';
import type { Area } from '../area.ts';
import { Refusal, succeed } from '../envelope.ts';
import { accountIdOf, people } from '../people.ts';
import { placeNamed } from '../world/places.ts';
import { regulars } from '../world/regulars.ts';
import { sessions } from './sessions.ts';

type Address = WireOf<typeof CustomerAddressModel>;

const [customer, otherCustomer] = people;

/** Where customers want to be visited. */
export const addresses = {
  name: 'addresses',
  open({ api, use }) {
    const { accountOf } = use(sessions);
    const byAccount = new Map<string, readonly Address[]>([
      [
        accountIdOf(customer),
        [
          atPlace(customer, '文新家园 5 幢', '2 单元 1203 室', 'HOME', { isDefault: true }),
          atPlace(customer, '海创园 3 号楼', '6 楼前台', 'COMPANY'),
          atPlace(customer, '德胜新村', '31 幢 4 单元 502 室', 'OTHER', {
            contactName: '林建国',
            contactGender: 'MALE',
          }),
          atPlace(customer, '静安寺', '愚园路口 168 弄 9 号', undefined),
          // Typed in before places could be picked on a map.
          atPlace(customer, '龙井村', '老茶农家，村口第二户', undefined, {
            latitude: undefined,
            longitude: undefined,
            locationReady: false,
          }),
        ],
      ],
      [
        accountIdOf(otherCustomer),
        [atPlace(otherCustomer, '彩虹城 18 幢', '1801 室', 'HOME', { isDefault: true })],
      ],
      ...regulars.map((regular): [string, readonly Address[]] => [
        accountIdOf(regular),
        [atPlace(regular, regular.place, regular.doorplate, 'HOME', { isDefault: true })],
      ]),
    ]);

    const listOf = (accountId: string) => byAccount.get(accountId) ?? [];
    const find = (accountId: string, addressId: string | undefined) => {
      const address = listOf(accountId).find(({ id }) => id === addressId);
      if (!address) throw new Refusal(404, 'ADDRESS_NOT_FOUND', '地址不存在');
      return address;
    };
    const mine = (c: Context) => find(accountOf(c).id, c.req.param('addressId'));
    const change = (c: Context, edit: (address: Address) => Address) => {
      const { id } = mine(c);
      const accountId = accountOf(c).id;
      byAccount.set(accountId, listOf(accountId).map(edit));
      return succeed(c, find(accountId, id));
    };

    api.get('/customer/addresses', (c) => succeed(c, { items: listOf(accountOf(c).id) }));
    api.post('/customer/addresses', async (c) => {
      const { id } = accountOf(c);
      const address = filledIn(await c.req.json(), { isDefault: listOf(id).length === 0 });
      byAccount.set(id, [...listOf(id), address]);
      return succeed(c, address);
    });
    api.patch('/customer/addresses/:addressId', async (c) => {
      const body = await c.req.json();
      const changed = mine(c);
      return change(c, (address) => (address === changed ? filledIn(body, changed) : address));
    });
    api.put('/customer/addresses/:addressId/default', (c) => {
      const chosen = mine(c);
      return change(c, (address) => ({ ...address, isDefault: address === chosen }));
    });
    api.delete('/customer/addresses/:addressId', (c) => {
      const { id } = mine(c);
      const accountId = accountOf(c).id;
      const others = listOf(accountId).filter((address) => address.id !== id);
      const hasDefault = others.some(({ isDefault }) => isDefault);
      byAccount.set(
        accountId,
        others.map((address, index) => (hasDefault ? address : { ...address, isDefault: index === 0 })),
      );
      return succeed(c, {});
    });

    return { listOf, find, actions: { addressesOf: listOf } };
  },
} satisfies Area;

function filledIn(body: CustomerAddressBody, kept: Partial<Address>): Address {
  return {
    ...body,
    id: kept.id ?? randomUUID(),
    contactPhoneMasked: body.contactPhone.replace(/^(\d{3})\d{4}/, '$1****'),
    locationReady: true,
    isDefault: kept.isDefault ?? false,
  };
}

function atPlace(
  { name, phone }: { readonly name: string; readonly phone: string },
  placeName: string,
  doorplate: string,
  label: string | undefined,
  rest: Partial<Address> = {},
): Address {
  const place = placeNamed(placeName);
  const body: CustomerAddressBody = {
    contactName: name,
    contactGender: 'FEMALE',
    contactPhone: phone,
    mapAddress: place.name,
    formattedAddress: place.formattedAddress,
    provinceCode: place.provinceCode,
    provinceName: place.province,
    cityCode: place.cityCode,
    cityName: place.city,
    districtCode: place.districtCode,
    districtName: place.district,
    doorplate,
    latitude: place.latitude,
    longitude: place.longitude,
    label: label ?? null,
  };
  return { ...filledIn(body, { id: `address-${phone.slice(-1)}-${place.id}` }), ...rest };
}
