import type { AppVersionCheckModel } from '#api/app-versions-models.ts';
import { SingleFlight } from '#runtime/async/single-flight.ts';

interface Parts {
  readonly check: () => Promise<AppVersionCheckModel | undefined>;
  /** Resolves when the prompt is closed. */
  readonly show: (found: AppVersionCheckModel) => Promise<void>;
}

/** Asks the person to update: once for each version that is recommended, again and again for a required one. */
export class VersionPrompts {
  readonly #parts: Parts;
  readonly #checking = new SingleFlight<void>();
  #lastRecommended?: string;
  #blocking = false;

  constructor(parts: Parts) {
    this.#parts = parts;
  }

  /** A required update is being asked for, and no page may open above that. */
  get isBlocking() {
    return this.#blocking;
  }

  check(): Promise<void> {
    return this.#checking.run(async () => {
      const found = await this.#parts.check();
      if (!found?.latest || found.updateType === 'none') return;
      if (found.updateType === 'required') return this.#insist(found);
      const version = `${found.platform}:${found.latest.buildNumber}`;
      if (version === this.#lastRecommended) return;
      await this.#parts.show(found);
      this.#lastRecommended = version;
    });
  }

  /** The person can't close this prompt, but a sign-out closes everything that lies above the first page. */
  async #insist(found: AppVersionCheckModel): Promise<never> {
    this.#blocking = true;
    try {
      while (true) await this.#parts.show(found);
    } finally {
      this.#blocking = false;
    }
  }
}
