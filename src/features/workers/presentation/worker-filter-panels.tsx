/*
 * Draws the contents of the three filter menus. Sorting and service report a choice as soon as it
 * is pressed, whereas the advanced panel collects changes in a draft and reports them with its
 * confirm button. Its chips and sliders edit that same draft, so moving one updates the other.
 * Chips are described by tables that map a label to the filter fields it changes.
 */
import { type ReactNode, useState } from 'react';
import type { ServiceItemModel } from '#api/service-catalog-models.ts';
import { serviceCatalogProvider } from '#features/service-catalog/providers.ts';
import { useValue } from '#runtime/providers/index.ts';
import { distanceLimitText } from '#shared/format/distances.ts';
import { CorvaneButton } from '#shared/ui/buttons/corvane-button.tsx';
import { CorvanePressable } from '#shared/ui/buttons/corvane-pressable.tsx';
import { CorvaneSelectionIndicator } from '#shared/ui/forms/corvane-selection-indicator.tsx';
import { CorvaneSlider } from '#shared/ui/forms/corvane-slider.tsx';
import { CorvaneText } from '#shared/ui/text/corvane-text.tsx';
import type { CustomerWorkerSort, WorkerFilters } from '../application/customer-worker-search.ts';
import { agesOf, anyAge, birthYearsOf, generationsIn } from '../domain/worker-ages.ts';
import styles from './worker-filter-panels.module.css';

/**
 * The panels hold no confirmed choice themselves: `selected` comes from the caller, and
 * `onSelected` hands back a whole new value.
 */
interface ChoiceProps<V> {
  selected: V;
  onSelected: (value: V) => void;
}

/**
 * The rows appear in this order.
 */
const sorts: readonly (readonly [CustomerWorkerSort, string])[] = [
  ['RECOMMENDED', '综合推荐'],
  ['DISTANCE', '距离最近'],
  ['RATING', '评分最高'],
];

export function SortPanel({ selected, onSelected }: ChoiceProps<CustomerWorkerSort>) {
  return sorts.map(([sort, label]) => (
    <OptionRow key={sort} label={label} isSelected={sort === selected} onPressed={() => onSelected(sort)} />
  ));
}

export function ServicePanel({ selected, onSelected }: ChoiceProps<ServiceItemModel | undefined>) {
  // Until the catalogue has a value, or if it can't be had, only the row for all services is
  // shown. Services are matched by `id`, so the mark survives a catalogue that was loaded again as
  // new objects.
  const services = useValue(serviceCatalogProvider).value ?? [];
  return (
    <div className={styles.services}>
      <OptionRow label="全部服务" isSelected={!selected} onPressed={() => onSelected(undefined)} />
      {services.map((service) => (
        <OptionRow
          key={service.id}
          label={service.name}
          isSelected={service.id === selected?.id}
          onPressed={() => onSelected(service)}
        />
      ))}
    </div>
  );
}

function OptionRow({
  label,
  isSelected,
  onPressed,
}: {
  label: string;
  isSelected: boolean;
  onPressed: () => void;
}) {
  return (
    <CorvanePressable className={styles.option} onPressed={onPressed} aria-pressed={isSelected}>
      <CorvaneText>{label}</CorvaneText>
      <CorvaneSelectionIndicator selected={isSelected} />
    </CorvanePressable>
  );
}

/** What each chip changes, by its label. */
type Choices = Readonly<Record<string, WorkerFilters>>;

/**
 * 不限 has to name its field with undefined. An empty object would leave the earlier choice in place
 * when merged, and its chip would count as selected all the time.
 */
const genders: Choices = {
  不限: { gender: undefined },
  女技师: { gender: 'FEMALE' },
  男技师: { gender: 'MALE' },
};
const ratings: Choices = {
  不限: { minRating: undefined },
  '4.0以上': { minRating: 4 },
  '4.5以上': { minRating: 4.5 },
  '4.8以上': { minRating: 4.8 },
};
/**
 * Both the last distance chip and the right end of the slider, so the two can't drift apart.
 */
const farthestMeters = 50_000;
/**
 * The formatted text is the object key, so each distance needs a text of its own; of two equal
 * ones only the later would remain.
 */
const distances: Choices = {
  不限: { maxDistanceMeters: undefined },
  ...Object.fromEntries(
    [10_000, 20_000, 30_000, 40_000, farthestMeters].map((maxDistanceMeters) => [
      distanceLimitText(maxDistanceMeters),
      { maxDistanceMeters },
    ]),
  ),
};

/** Changes nothing before the person confirms. */
export function AdvancedPanel({ selected, onSelected }: ChoiceProps<WorkerFilters>) {
  // The draft is read from `selected` on mounting only. 确定 hands it over, while 重置 skips it and
  // reports an empty filter object at once.
  const [filters, setFilters] = useState(selected);
  // Merges into the latest draft, so fields that `changes` doesn't name are kept.
  const change = (changes: WorkerFilters) => setFilters((before) => ({ ...before, ...changes }));
  // One year serves the chips, `agesOf` and `birthYearsOf`, so that ages are converted to filters
  // and back on the same basis.
  const year = new Date().getFullYear();
  // Without an age limit this is undefined: the heading says so, and the slider spans the whole of
  // `anyAge`.
  const ages = agesOf(filters, year);
  const { maxDistanceMeters } = filters;
  // Metres in the filter, kilometres on screen: 20_000 reads 20千米内. With no limit the slider
  // stands at 50 but still shows 距离不限, as its text ignores the number. Dragging it to 50 sets a
  // real limit of 50_000; only 不限 or 重置 lifts it.
  const distance = maxDistanceMeters ? `${maxDistanceMeters / 1000}千米内` : '距离不限';
  return (
    <div className={styles.advanced}>
      <Section title="性别">
        <Chips choices={genders} filters={filters} onChanged={change} />
      </Section>
      <Section title="最低评分">
        <Chips choices={ratings} filters={filters} onChanged={change} />
      </Section>
      <Section title="年龄" value={ages ? `${ages[0]}～${ages[1]}岁` : '年龄不限'}>
        <Chips choices={generationsIn(year)} filters={filters} onChanged={change} />
        <CorvaneSlider
          values={ages ?? anyAge}
          min={anyAge[0]}
          max={anyAge[1]}
          valueText={(age) => `${age}岁`}
          semanticLabels={['最小年龄', '最大年龄']}
          onChanged={(range) => change(birthYearsOf(range, year))}
        />
      </Section>
      <Section title="上门距离" value={distance}>
        <Chips choices={distances} filters={filters} onChanged={change} />
        <CorvaneSlider
          values={[(maxDistanceMeters ?? farthestMeters) / 1000]}
          min={1}
          max={farthestMeters / 1000}
          valueText={() => distance}
          semanticLabels={['上门距离']}
          onChanged={([kilometers]) => change({ maxDistanceMeters: kilometers * 1000 })}
        />
      </Section>
      <div className={styles.buttons}>
        <CorvaneButton type="outlined" expand label="重置" onPressed={() => onSelected({})} />
        <CorvaneButton expand label="确定" onPressed={() => onSelected(filters)} />
      </div>
    </div>
  );
}

function Section({ title, value, children }: { title: string; value?: string; children: ReactNode }) {
  return (
    <section className={styles.section} aria-label={title}>
      <header className={styles.sectionHeader}>
        <h3 className={styles.sectionTitle}>{title}</h3>
        <span className={styles.sectionValue}>{value}</span>
      </header>
      {children}
    </section>
  );
}

interface ChipsProps {
  choices: Choices;
  filters: WorkerFilters;
  onChanged: (changes: WorkerFilters) => void;
}

function Chips({ choices, filters, onChanged }: ChipsProps) {
  // A chip is marked when every field it names equals the draft. A `maxDistanceMeters` of 20_000
  // marks the second distance, 23_000 marks none, and a missing field matches 不限 because both
  // sides are undefined.
  const isSelected = (changes: WorkerFilters) =>
    Object.entries(changes).every(([name, value]) => filters[name as keyof WorkerFilters] === value);
  return (
    <div className={styles.chips}>
      {Object.entries(choices).map(([label, changes]) => (
        <CorvanePressable
          key={label}
          className={styles.chip}
          onPressed={() => onChanged(changes)}
          aria-pressed={isSelected(changes)}
        >
          {label}
        </CorvanePressable>
      ))}
    </div>
  );
}
