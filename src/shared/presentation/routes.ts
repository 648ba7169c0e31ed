import type { DeviceLocationObservation } from '#core/location/device-location-observation.ts';
import type { Navigator } from '#runtime/navigation/index.ts';
import { comingPage } from '#shared/ui/states/coming-page.tsx';

interface LocationPickerOptions {
  readonly title: string;
  readonly searchHint: string;
  /** Where the map begins; without it, where the device is. */
  readonly initial?: DeviceLocationObservation;
  /** Technicians choose where they take orders, customers where they are visited. */
  readonly layout: 'customer' | 'worker';
}

/** Lets a person choose a place; returns nothing when they go back. */
export const pickLocation = (navigator: Navigator, _options: LocationPickerOptions) =>
  navigator.push<DeviceLocationObservation>(comingPage('选择位置'));
