import type { HostPermissionState, Permission } from '#platform/host/index.ts';
import { SerialQueue } from '#runtime/async/serial-queue.ts';

/** `askable` stands for a no that may change: nobody has asked yet, or the person may be asked again. */
export type PermissionStatus = HostPermissionState;

export interface PermissionQuestion {
  readonly permission: Permission;
  /** How people call what the permission opens, such as 相机. */
  readonly displayName: string;
  /** What it is used for, and what goes without it. */
  readonly purpose: string;
}

interface Steps {
  readonly readStatus: (permission: Permission) => Promise<PermissionStatus>;
  /** Shows the question to the person and answers what became of it. */
  readonly ask: (question: PermissionQuestion) => Promise<PermissionStatus>;
}

/** Lets one question at a time reach the person; who asks for the same permission meanwhile shares the answer. */
export class PermissionRequestCoordinator {
  private readonly steps: Steps;
  private readonly queue = new SerialQueue();
  private readonly running = new Map<Permission, Promise<PermissionStatus>>();

  constructor(steps: Steps) {
    this.steps = steps;
  }

  request(question: PermissionQuestion): Promise<PermissionStatus> {
    const { permission } = question;
    const running = this.running.get(permission);
    if (running) return running;
    const request = this.queue
      .run(() => this.askIfOpen(question))
      .finally(() => this.running.delete(permission));
    this.running.set(permission, request);
    return request;
  }

  private async askIfOpen(question: PermissionQuestion) {
    const status = await this.steps.readStatus(question.permission);
    return status === 'askable' ? this.steps.ask(question) : status;
  }
}
