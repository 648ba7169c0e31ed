/*
 * Runs one binding of the account with the provider given as a prop, and shows its state. The
 * button starts `bind`, whose busy flag drives both the button's spinner and `useStayWhile`. A
 * finished binding closes the page and then shows a toast, while a failure stays in `failure` as
 * text above the button.
 */
import { useState } from 'react';
import { type AccountBindingProvider, accountBindingProviders } from '#api/account-bindings-models.ts';
import { errorText, requestFailures } from '#core/errors/error-text.ts';
import { StateError } from '#core/errors/state-error.ts';
import { useRoute } from '#runtime/navigation/index.ts';
import { useProviders } from '#runtime/providers/index.ts';
import { CorvaneAppBar } from '#shared/ui/bars/corvane-app-bar.tsx';
import { CorvanePage } from '#shared/ui/bars/corvane-page.tsx';
import { CorvaneButton } from '#shared/ui/buttons/corvane-button.tsx';
import { useAction } from '#shared/ui/buttons/use-action.ts';
import { useStayWhile } from '#shared/ui/buttons/use-stay-while.ts';
import { CorvaneInlineFormError } from '#shared/ui/forms/corvane-inline-form-error.tsx';
import { CorvaneToast } from '#shared/ui/toast/corvane-toast.ts';
import { bindSocialAccount, mayBeUnbound } from '../application/social-binding.ts';
import styles from './account-form.module.css';

/** Binds the person's account with WeChat or Apple. */
export function ManageAccountBindingPage({ provider }: { provider: AccountBindingProvider }) {
  const { label } = accountBindingProviders[provider];
  const providers = useProviders();
  const route = useRoute();
  const [failure, setFailure] = useState<string>();
  const bind = useAction(
    async () => {
      // Clears the text of the last attempt first, so an old failure doesn't stand beside the
      // spinner of a new one.
      setFailure(undefined);
      // A false result is no failure: the page stays open, without a toast or an error text, and
      // the button can be pressed again.
      if (!(await bindSocialAccount(providers, provider))) return;
      // The toast depends on what `close` returns, so success is announced only if this call did
      // close the page.
      if (route.close()) CorvaneToast.success(`绑定${label}成功`);
    },
    () => {},
    {
      tellsElsewhere: mayBeUnbound(provider),
      // It stays on the page for whoever comes back.
      onFailure: (error) => setFailure(errorText(error, undefined, [...requestFailures, StateError])),
    },
  );
  useStayWhile(bind.isBusy);

  return (
    <CorvanePage
      appBar={<CorvaneAppBar title={`绑定${label}`} />}
      backgroundColor="surface"
      className={styles.page}
    >
      <div className={styles.form}>
        {failure && <CorvaneInlineFormError message={failure} />}
        <CorvaneButton
          size="large"
          expand
          label={`授权绑定${label}`}
          loading={bind.isBusy}
          onPressed={() => void bind.run()}
          testId="socialBindingSubmit"
        />
      </div>
    </CorvanePage>
  );
}
