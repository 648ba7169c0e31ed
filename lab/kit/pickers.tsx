import { useState } from 'react';
import type { RegionCitySelection, RegionSelection } from '#core/regions/regions.ts';
import { useRoute } from '#runtime/navigation/index.ts';
import { CorvaneButton } from '#shared/ui/buttons/corvane-button.tsx';
import { CorvaneForm } from '#shared/ui/forms/corvane-form.tsx';
import { CorvaneOptionWheel } from '#shared/ui/pickers/corvane-option-wheel.tsx';
import { RegionCityPickerField, RegionPickerField } from '#shared/ui/pickers/region-picker-fields.tsx';
import { showCorvaneDatePicker } from '#shared/ui/pickers/show-corvane-date-picker.tsx';
import { showCorvaneOptionPicker } from '#shared/ui/pickers/show-corvane-option-picker.tsx';
import { CorvaneSurfaceCard } from '#shared/ui/surfaces/corvane-surface-card.tsx';
import { type KitSection, Sample, useOutcome } from './kit-page.tsx';

const distances = [3, 5, 8, 10, 15, 20, 30].map((value) => ({ value, label: `${value} 公里` }));

function Pickers() {
  const route = useRoute();
  const [outcome, show] = useOutcome();
  const [hour, setHour] = useState(9);
  const [date, setDate] = useState(new Date(2024, 0, 31));

  const pickDate = async () => {
    const chosen = await showCorvaneDatePicker(route, {
      title: '越了解 越贴心',
      firstDate: new Date(1900, 0, 1),
      lastDate: new Date(2027, 0, 1),
      initialDate: date,
    });
    if (chosen) setDate(chosen);
  };

  return (
    <>
      <Sample name="outcome">{outcome}</Sample>
      <Sample name="showCorvaneOptionPicker, showCorvaneDatePicker">
        <CorvaneButton
          type="outlined"
          label="选择服务半径"
          onPressed={async () =>
            show(
              await showCorvaneOptionPicker(route, {
                title: '选择服务半径',
                options: distances,
                value: 8,
              }),
            )
          }
        />
        <CorvaneButton type="outlined" label={date.toLocaleDateString('zh-CN')} onPressed={pickDate} />
      </Sample>
      <RegionFields />
      <Sample name="CorvaneOptionWheel with lower rows, and a blocked one">
        {[true, false].map((enabled) => (
          <div key={String(enabled)} style={{ width: 140, height: 192, background: '#fff' }}>
            <CorvaneOptionWheel
              label="开始时间"
              itemCount={24}
              labelOf={(index) => `${index}:00`}
              selectedIndex={hour}
              onChanged={setHour}
              itemExtent={48}
              enabled={enabled}
            />
          </div>
        ))}
      </Sample>
    </>
  );
}

function RegionFields() {
  const [region, setRegion] = useState<RegionSelection>();
  const [city, setCity] = useState<RegionCitySelection>();
  return (
    <Sample name="RegionPickerField, RegionCityPickerField" bare>
      <CorvaneSurfaceCard>
        <CorvaneForm>
          <RegionPickerField label="经营地区" required value={region} onChanged={setRegion} />
          <RegionCityPickerField label="开户行所在地" value={city} onChanged={setCity} />
        </CorvaneForm>
      </CorvaneSurfaceCard>
    </Sample>
  );
}

export const pickersSection: KitSection = { id: 'pickers', title: '选择器', Pieces: Pickers };
