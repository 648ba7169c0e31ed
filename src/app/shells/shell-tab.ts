import type { ReactNode } from 'react';
import type { ClientFeature } from '#api/client-feature-settings-models.ts';
import { clientFeatureEnabledProvider } from '#features/client-features/providers.ts';
import type { PlainProvider, Ref } from '#runtime/providers/index.ts';
import type { NavigationIcon } from '#shared/ui/navigation-bar/navigation-icons.ts';

/** One tab of a shell, as it is declared. */
export interface ShellTab<Id extends string> {
  readonly id: Id;
  readonly label: string;
  readonly icon: NavigationIcon;
  readonly page: ReactNode;
  /** The tab is there only while the backend has this switched on. */
  readonly feature?: ClientFeature;
  /** The number on its icon. */
  readonly badge?: PlainProvider<number>;
}

export type ShownTab<Id extends string> = ShellTab<Id> & { readonly badgeCount: number };

/** The tabs that are there now, with their numbers. */
export function shownTabs<Id extends string>(
  ref: Ref,
  tabs: readonly ShellTab<Id>[],
): readonly ShownTab<Id>[] {
  return tabs
    .filter(({ feature }) => !feature || ref.watch(clientFeatureEnabledProvider(feature)))
    .map((tab) => ({ ...tab, badgeCount: tab.badge ? ref.watch(tab.badge) : 0 }));
}
