/*
 * Lists the customer's saved addresses, either to manage them or, in select mode, to choose one.
 * The loaded list comes from a provider, a change that is under way is laid over it, and each
 * address becomes a card whose tap either opens the address form or closes the route with that
 * address. Pulling to refresh asks the same provider again, and the button for a new address
 * appears once the provider has a value.
 */
import type { CustomerAddressModel } from '#api/customer-addresses-models.ts';
import { useRoute } from '#runtime/navigation/index.ts';
import { useProviders, useValue } from '#runtime/providers/index.ts';
import { CorvaneAppBar } from '#shared/ui/bars/corvane-app-bar.tsx';
import { CorvaneBottomButton } from '#shared/ui/bars/corvane-bottom-action-bar.tsx';
import { CorvanePage } from '#shared/ui/bars/corvane-page.tsx';
import { CorvaneRefresh } from '#shared/ui/lists/corvane-refresh.tsx';
import { CorvaneEmpty } from '#shared/ui/states/corvane-empty.tsx';
import { CorvanePageStateScrollView } from '#shared/ui/states/corvane-page-state-scroll-view.tsx';
import { Loaded } from '#shared/ui/states/loaded.tsx';
import { addressChanges, customerAddressesProvider } from '../application/customer-addresses.ts';
import { openAddressForm, openNewAddress } from '../routes.ts';
import { AddressCard } from './address-card.tsx';
import styles from './customer-addresses-page.module.css';

interface CustomerAddressesPageProps {
  /** Closes with the address that is tapped, instead of opening it. */
  selectMode?: boolean;
  selectedAddressId?: string | undefined;
}

/** The places at which a customer can be visited. */
export function CustomerAddressesPage({ selectMode = false, selectedAddressId }: CustomerAddressesPageProps) {
  const route = useRoute<CustomerAddressModel>();
  const providers = useProviders();
  const addresses = useValue(customerAddressesProvider);
  const change = useValue(addressChanges());

  // An address whose `locationReady` is false can't be chosen: in select mode a tap on it opens
  // the form instead, as it does when managing.
  const cardOf = (address: CustomerAddressModel) => {
    const edit = () => void openAddressForm(route, address);
    // The address given here is what `pickAddress` hands back to its caller.
    const choose = () => route.close(address);
    return (
      <AddressCard
        key={address.id}
        address={address}
        isChanging={change !== undefined}
        onTap={selectMode && address.locationReady ? choose : edit}
        selectMode={selectMode}
        isSelected={address.id === selectedAddressId}
      />
    );
  };

  return (
    <CorvanePage
      appBar={<CorvaneAppBar title={selectMode ? '选择地址' : '地址管理'} />}
      scrollsInside
      bottomBar={
        addresses.hasValue && (
          <CorvaneBottomButton label="添加新地址" onPressed={() => void openNewAddress(route)} />
        )
      }
    >
      <Loaded from={customerAddressesProvider} failure="地址加载失败">
        {(loaded) => {
          // Without a change the loaded list stands as it is. Whether the list is empty is judged
          // after the change is applied, not by what was loaded.
          const list = change?.over(loaded) ?? loaded;
          return (
            <CorvaneRefresh onRefresh={() => providers.refresh(customerAddressesProvider)}>
              {list.length === 0 ? (
                <CorvanePageStateScrollView>
                  <CorvaneEmpty fullPage type="address" title="暂无地址" />
                </CorvanePageStateScrollView>
              ) : (
                <div className={styles.list}>{list.map(cardOf)}</div>
              )}
            </CorvaneRefresh>
          );
        }}
      </Loaded>
    </CorvanePage>
  );
}
