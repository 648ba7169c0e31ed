import { Notifier } from '#runtime/providers/index.ts';

/** Whether an operation runs, for everything on the screen that must wait for it. */
export class BusyFlag extends Notifier<boolean> {
  override build() {
    return false;
  }

  async run<T>(operation: () => Promise<T>): Promise<T> {
    const release = this.ref.hold();
    this.state = true;
    try {
      return await operation();
    } finally {
      this.state = false;
      release();
    }
  }
}
