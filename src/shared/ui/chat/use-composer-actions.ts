import { useAction } from '../buttons/use-action.ts';
import type { CorvaneChatComposerAction } from './corvane-chat-composer.tsx';

type Attach = () => Promise<unknown>;

/**
 * Makes the tiles of a composer, which let somebody choose what to send: one page or sheet at a time. `closePanel` closes
 * the panel that they are on.
 */
export function useComposerActions(closePanel: () => void, showFailure: (error: unknown) => void) {
  const { run, isBusy } = useAction((attach: Attach) => attach(), showFailure);
  const action = (
    label: string,
    icon: CorvaneChatComposerAction['icon'],
    attach: Attach,
  ): CorvaneChatComposerAction => ({
    label,
    icon,
    onTap() {
      closePanel();
      void run(attach);
    },
  });
  return { action, run, isBusy };
}
