import { reportUncaught } from '#platform/report-uncaught.ts';
import { Access } from './access.ts';
import type { Activity } from './activity.ts';
import type { Binding } from './binding.ts';
import type { Provider } from './provider.ts';
import type { Providers } from './ref.ts';
import { Registry } from './registry.ts';
import { View } from './view.ts';

/**
 * Holds the values of all providers.
 *
 * ```ts
 * const container = new Container([override(orderRepository, new RemoteOrderRepository())])
 * container.notifier(cart).add(item)
 * ```
 */
export class Container extends Access {
  /** `report` is called with what listeners and hooks throw; they never stop each other. */
  constructor(bindings: readonly Binding[] = [], report: (error: unknown) => void = reportUncaught) {
    super(new Registry(bindings, report));
  }

  /** Does now what waits for the next batch. */
  flush() {
    this.registry.batch.flush();
  }

  /** The same providers for as long as the present account is there. */
  ofThisEra(): Providers {
    return new Access(this.registry, this.registry.era);
  }

  /** One place on a screen that shows a value; for the binding to React. */
  view<S>(provider: Provider<S>, activity: Activity): View<S> {
    return new View(this.registry, provider, activity);
  }

  /** Disposes every value, the newest first. */
  dispose() {
    this.registry.dispose();
  }
}
