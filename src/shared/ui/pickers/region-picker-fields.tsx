import { type RegionCitySelection, type RegionSelection, regionDisplayName } from '#core/regions/regions.ts';
import { type Navigator, useRoute } from '#runtime/navigation/index.ts';
import { type FormFieldRules, useFormField } from '../forms/use-form-field.ts';
import { CorvanePickerField, type CorvanePickerFieldProps } from './corvane-picker-field.tsx';
import { pickRegion, pickRegionCity } from './region-picker-sheets.tsx';

interface RegionFieldProps<S>
  extends Pick<CorvanePickerFieldProps, 'label' | 'enabled' | 'required' | 'testId'>,
    Pick<FormFieldRules<S | undefined>, 'validator'> {
  value: S | undefined;
  onChanged: (value: S | undefined) => void;
}

/** The row of a form that asks for province, city and district. */
export function RegionPickerField(props: RegionFieldProps<RegionSelection>) {
  return (
    <RegionField {...props} placeholder="请选择省、市、区县" textOf={regionDisplayName} pick={pickRegion} />
  );
}

/** The row of a form that asks for province and city. */
export function RegionCityPickerField(props: RegionFieldProps<RegionCitySelection>) {
  return (
    <RegionField
      {...props}
      placeholder="请选择城市"
      textOf={({ cityName }) => cityName}
      pick={pickRegionCity}
    />
  );
}

interface AnyRegionFieldProps<S> extends RegionFieldProps<S> {
  placeholder: string;
  textOf: (selection: S) => string;
  pick: (navigator: Navigator, present: S | undefined) => Promise<S | undefined>;
}

function RegionField<S>({ value, onChanged, validator, textOf, pick, ...row }: AnyRegionFieldProps<S>) {
  const route = useRoute();
  const field = useFormField({ value, onChanged, validator });
  const open = async () => {
    const chosen = await pick(route, value);
    if (chosen) field.change(chosen);
  };
  return (
    <CorvanePickerField
      {...row}
      value={value && textOf(value)}
      errorText={field.errorText}
      onTap={() => void open()}
    />
  );
}
