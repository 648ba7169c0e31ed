import { type ReactNode, useState } from 'react';
import { addressLookupServiceProvider } from '#core/location/address-lookup-service.ts';
import { AddressSearchViewModel } from '#core/location/address-search-view-model.ts';
import type { DeviceLocationObservation } from '#core/location/device-location-observation.ts';
import { useRoute } from '#runtime/navigation/index.ts';
import { useProviders } from '#runtime/providers/index.ts';
import { putKeyboardAway } from '#runtime/put-keyboard-away.ts';
import { useStateOf } from '#runtime/state-holder.ts';
import { useOwn } from '#runtime/use-own.ts';
import { CorvaneBottomButton } from '#shared/ui/bars/corvane-bottom-action-bar.tsx';
import { CorvanePage } from '#shared/ui/bars/corvane-page.tsx';
import { CorvaneEmptyImage, type CorvaneEmptyType } from '#shared/ui/states/corvane-empty.tsx';
import { CorvaneErrorState } from '#shared/ui/states/corvane-error-state.tsx';
import { CorvaneProgress } from '#shared/ui/states/corvane-progress.tsx';
import { CorvaneSectionTitle } from '#shared/ui/surfaces/corvane-section-heading.tsx';
import { CorvaneText } from '#shared/ui/text/corvane-text.tsx';
import { CorvaneToast } from '#shared/ui/toast/corvane-toast.ts';
import styles from './address-search-page.module.css';
import { PlaceChoice, PlaceChoices } from './place-choice.tsx';
import { PlaceSearchField } from './place-search-field.tsx';
import { SearchAppBar } from './search-app-bar.tsx';

export interface AddressSearchPageProps {
  title: string;
  /** Where to search; by default in the city of what is selected. */
  city?: string | undefined;
  initialSelection?: DeviceLocationObservation | undefined;
  /** Only places whose province, city and district are known can be chosen. */
  requireRegionCodes?: boolean;
}

/** Finds one place by its name, and closes with it. */
export function AddressSearchPage({ title, ...options }: AddressSearchPageProps) {
  const route = useRoute<DeviceLocationObservation>();
  const providers = useProviders();
  const model = useOwn(
    () => new AddressSearchViewModel(providers.read(addressLookupServiceProvider), options),
  );
  const { selection, results, isLoading, error } = useStateOf(model);
  const [text, setText] = useState('');

  const search = (text: string, options?: { immediately: boolean }) => {
    setText(text);
    void model.search(text, options);
  };

  let state: ReactNode;
  if (isLoading) state = <CorvaneProgress label="正在搜索地址…" />;
  else if (error) {
    state = (
      <CorvaneErrorState
        title={error}
        message="请检查网络后重新搜索"
        actionLabel="重试搜索"
        onAction={() => search(text)}
      />
    );
  } else if (!results) {
    state = <Hint type="address" title="搜索服务地点" message="输入小区、写字楼或街道名称，选择对应地点" />;
  } else if (results.length === 0) {
    state = <Hint type="search" title="没有找到该地址" message="请补充城市、小区或街道名称" />;
  } else {
    state = (
      <>
        <CorvaneSectionTitle title="搜索结果" />
        <PlaceChoices label="搜索结果">
          {results.map((place) => (
            <PlaceChoice
              key={place.id}
              place={place}
              showMarker
              isSelected={model.isSelected(place)}
              onTap={() => {
                if (!model.select(place)) CorvaneToast.show('该地点信息不完整，请选择其他搜索结果');
              }}
              testId={`customerAddressSearchResult_${place.id}`}
            />
          ))}
        </PlaceChoices>
      </>
    );
  }

  return (
    <CorvanePage
      appBar={
        <SearchAppBar title={title}>
          <PlaceSearchField value={text} onSearch={search} testId="customerAddressSearchField" />
        </SearchAppBar>
      }
      bottomBar={
        <CorvaneBottomButton
          label="确认地址"
          onPressed={selection && !isLoading ? () => route.close(selection) : undefined}
          testId="customerAddressConfirmLocation"
        />
      }
    >
      <div
        className={styles.results}
        onTouchMove={putKeyboardAway}
        data-testid="customerAddressSearchResults"
      >
        {state}
      </div>
    </CorvanePage>
  );
}

const Hint = ({ type, title, message }: { type: CorvaneEmptyType; title: string; message: string }) => (
  <div className={styles.hint}>
    <CorvaneEmptyImage type={type} />
    <CorvaneText as="h2" variant="itemTitle">
      {title}
    </CorvaneText>
    <CorvaneText as="p" variant="secondary">
      {message}
    </CorvaneText>
  </div>
);
