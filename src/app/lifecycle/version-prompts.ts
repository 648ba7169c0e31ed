import type { AppVersionCheckModel } from '#api/app-versions-models.ts';
import { SingleFlight } from '#runtime/async/single-flight.ts';

interface Parts {
  readonly check: () => Promise<AppVersionCheckModel | undefined>;
  /** Resolves when the prompt is closed. */
  readonly show: (found: AppVersionCheckModel) => Promise<void>;
}

/** Asks the person to update: once for each version that is recommended. Nobody can close the prompt of a required one. */
export class VersionPrompts {
  readonly #parts: Parts;
  readonly #checking = new SingleFlight<void>();
  #lastRecommended?: string;
  #blocking = false;

  constructor(parts: Parts) {
    this.#parts = parts;
  }

  /** A required update is being asked for, so nothing else opens. */
  get isBlocking() {
    return this.#blocking;
  }

  check(): Promise<void> {
    return this.#checking.run(async () => {
      const found = await this.#parts.check();
      if (!found?.latest || found.updateType === 'none') return;
      const version = `${found.platform}:${found.latest.buildNumber}`;
      const isRequired = found.updateType === 'required';
      if (!isRequired && version === this.#lastRecommended) return;
      this.#blocking = isRequired;
      try {
        await this.#parts.show(found);
      } finally {
        this.#blocking = false;
      }
      this.#lastRecommended = version;
    });
  }
}
