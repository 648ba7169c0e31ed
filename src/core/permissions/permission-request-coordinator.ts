import type { HostPermissionState, Permission } from '#platform/host/index.ts';
import { KeyedFlight } from '#runtime/async/keyed-flight.ts';
import { SerialQueue } from '#runtime/async/serial-queue.ts';

/** `askable`: not granted, but the person may be asked, for the first time or again. */
export type PermissionStatus = HostPermissionState;

export interface PermissionQuestion {
  readonly permission: Permission;
  /** What people call the device behind the permission, such as 相机. */
  readonly displayName: string;
  /** What it is used for, and what still works without it. */
  readonly purpose: string;
}

interface Steps {
  readonly readStatus: (permission: Permission) => Promise<PermissionStatus>;
  /** Shows the question to the person and returns the outcome. */
  readonly ask: (question: PermissionQuestion) => Promise<PermissionStatus>;
}

/** Asks the person one question at a time; whoever requests the same permission meanwhile gets the same answer. */
export class PermissionRequestCoordinator {
  readonly #steps: Steps;
  readonly #queue = new SerialQueue();
  readonly #requests = new KeyedFlight<Permission>();

  constructor(steps: Steps) {
    this.#steps = steps;
  }

  request(question: PermissionQuestion): Promise<PermissionStatus> {
    return this.#requests.run(question.permission, () => this.#ask(question));
  }

  /** What is settled needn't wait until another question has closed; and while it waits, it may be settled. */
  async #ask(question: PermissionQuestion): Promise<PermissionStatus> {
    const status = await this.#steps.readStatus(question.permission);
    if (status !== 'askable') return status;
    return this.#queue.run(async () => {
      const current = await this.#steps.readStatus(question.permission);
      return current === 'askable' ? this.#steps.ask(question) : current;
    });
  }
}
