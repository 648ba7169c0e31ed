import type { ReactNode } from 'react';
import { OrderMovedOnException } from '#features/orders/providers.ts';
import { useRoute } from '#runtime/navigation/index.ts';
import { OvertakenRun } from '#runtime/providers/index.ts';
import { announce } from '#shared/ui/announcements/announce.ts';
import { useAction } from '#shared/ui/buttons/use-action.ts';
import { showCorvaneConfirmDialog } from '#shared/ui/dialogs/show-corvane-confirm-dialog.tsx';
import { CorvaneToast } from '#shared/ui/toast/corvane-toast.ts';
import { showWorkerOrderFailure } from './worker-order-failure.ts';

interface VisitStep<Result> {
  /** Asked first, where there is something to ask. */
  readonly question?: VisitQuestion | undefined;
  readonly send: () => Promise<Result>;
  readonly doneText: string | ((result: Result) => string);
}

interface VisitStepOptions {
  readonly onFailure?: () => void;
  /** Once the step is taken, also when the person has left the form meanwhile. */
  readonly onTaken?: () => void;
}

export interface VisitQuestion {
  readonly title: string;
  readonly message: ReactNode;
  readonly confirmLabel: string;
  readonly cancelLabel?: string;
}

/**
 * What the button of a form on site does: asks, sends, says that it is done, and closes the page. A failure leaves the
 * form as it is, for another try, unless the order has gone another way meanwhile, or on with what was sent before. For a
 * form that isn't complete `prepare` returns what is missing.
 */
export function useVisitStep<Parts extends readonly unknown[], Result>(
  prepare: (...parts: Parts) => VisitStep<Result> | string,
  { onFailure, onTaken }: VisitStepOptions = {},
) {
  const route = useRoute();
  const close = () => {
    const wasOpen = route.close();
    onTaken?.();
    return wasOpen;
  };
  return useAction(
    async (...parts: Parts) => {
      const step = prepare(...parts);
      if (typeof step === 'string') return CorvaneToast.show(step);
      const { question, send, doneText } = step;
      if (question) {
        const { confirmLabel, title, ...options } = question;
        const isSure = await showCorvaneConfirmDialog(route, confirmLabel, title, options);
        if (!isSure) return;
      }
      const result = await send();
      const text = typeof doneText === 'string' ? doneText : doneText(result);
      // Whoever has left sees it by the order.
      if (close()) CorvaneToast.success(text);
      else announce(text);
    },
    showWorkerOrderFailure,
    {
      onFailure(error) {
        onFailure?.();
        if (error instanceof OrderMovedOnException || error instanceof OvertakenRun) close();
      },
    },
  );
}
