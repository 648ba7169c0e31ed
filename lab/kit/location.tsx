import { useState } from 'react';
import { CorvaneLocationSectionHeading } from '#features/service-area/presentation/corvane-location-section-heading.tsx';
import { CorvaneSwitch } from '#shared/ui/forms/corvane-switch.tsx';
import { CorvaneAddressLocationCard } from '#shared/ui/location/corvane-address-location-card.tsx';
import { CorvaneLocationButton } from '#shared/ui/location/corvane-location-button.tsx';
import { CorvaneLocationMarker } from '#shared/ui/location/corvane-location-marker.tsx';
import {
  CorvaneLocationPanel,
  CorvaneLocationSettingsCard,
} from '#shared/ui/location/corvane-location-panels.tsx';
import { CorvaneText } from '#shared/ui/text/corvane-text.tsx';
import { type KitSection, Sample } from './kit-page.tsx';

const tap = () => {};

function LocationPieces() {
  const [isDriving, setDriving] = useState(true);
  return (
    <>
      <Sample name="CorvaneLocationButton: a short and a long place" bare>
        <CorvaneLocationButton label="恒隆广场" semanticLabel="恒隆广场，点击切换地址" onTap={tap} />
        <CorvaneLocationButton
          label="上海市静安区南京西路 1266 号恒隆广场办公楼一座大堂"
          semanticLabel="恒隆广场，点击切换地址"
          onTap={tap}
        />
      </Sample>
      <Sample name="CorvaneLocationMarker: round, rounded">
        <CorvaneLocationMarker size={32} icon="car" />
        <CorvaneLocationMarker size={36} rounded />
      </Sample>
      <Sample name="CorvaneAddressLocationCard: picked, nothing picked with a hint, locating" bare>
        <div style={{ display: 'grid', gap: 12 }}>
          <CorvaneAddressLocationCard
            placeName="恒隆广场"
            address="上海市静安区南京西路 1266 号"
            onRelocate={tap}
          />
          <CorvaneAddressLocationCard
            placeName={undefined}
            hint="未获得定位权限，可搜索后选择地点"
            onRelocate={tap}
          />
          <CorvaneAddressLocationCard placeName="恒隆广场" address="上海市静安区" locating onRelocate={tap} />
        </div>
      </Sample>
      <Sample name="the same, narrow" bare>
        <div style={{ width: 300 }}>
          <CorvaneAddressLocationCard placeName="恒隆广场" address="上海市静安区" onRelocate={tap} />
        </div>
      </Sample>
      <Sample name="CorvaneLocationSettingsCard with its heading" bare>
        <CorvaneLocationSettingsCard>
          <CorvaneLocationSectionHeading title="出行方式" icon="car" />
          <CorvaneSwitch
            title="自驾出行"
            value={isDriving}
            onChanged={setDriving}
            contentPadding="12px 0 0"
          />
        </CorvaneLocationSettingsCard>
      </Sample>
      <Sample name="CorvaneLocationPanel" bare>
        <CorvaneLocationPanel>
          <CorvaneText variant="body">请根据本次服务的真实体验进行评价</CorvaneText>
        </CorvaneLocationPanel>
      </Sample>
    </>
  );
}

export const locationSection: KitSection = { id: 'location', title: '地点', Pieces: LocationPieces };
