import { outcomeIsUnknown } from '#api/client/errors.ts';
import type { WorkerServiceAreaModel } from '#api/worker-service-area-models.ts';
import { StateError } from '#core/errors/state-error.ts';
import { AsyncNotifier, AsyncValue, notifier } from '#runtime/providers/index.ts';
import { workerServiceAreaRepositoryProvider } from '../domain/worker-service-area-repository.ts';

/** Where the signed-in technician takes orders, and whether they do at the moment. */
export class WorkerServiceAreaController extends AsyncNotifier<WorkerServiceAreaModel> {
  override build() {
    return this.ref.watch(workerServiceAreaRepositoryProvider).get();
  }

  /** Takes orders, or rests. After a failure it shows how it stands. */
  async updateWorkStatus(status: 'AVAILABLE' | 'OFFLINE'): Promise<void> {
    const { ref } = this;
    if (this.state.loading || !this.state.hasValue) throw new StateError('接单状态正在加载，请稍后重试');
    try {
      const area = await ref.read(workerServiceAreaRepositoryProvider).updateWorkStatus(status);
      if (ref.alive) this.state = AsyncValue.of(area);
    } catch (error) {
      if (ref.alive && outcomeIsUnknown(error)) ref.invalidateSelf();
      throw error;
    }
  }
}

export const workerServiceAreaProvider = notifier(
  'workerServiceArea',
  () => new WorkerServiceAreaController(),
);
