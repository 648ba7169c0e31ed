import { useNavigator, useStillHere } from '#runtime/navigation/index.ts';
import { Notifier, notifier, useContainer, useValue } from '#runtime/providers/index.ts';
import { showAuthAgreementPrompt } from './show-auth-agreement-prompt.tsx';

class LoginAgreement extends Notifier<boolean> {
  override build() {
    return false;
  }
}

/** Never stored: it is shared by the login page and the pages above it, and ends with them. */
const loginAgreementProvider = notifier('loginAgreement', () => new LoginAgreement());

/** The person's agreement to the documents, which every way to sign in needs first. */
export function useAgreement() {
  const container = useContainer();
  const navigator = useNavigator();
  const stillHere = useStillHere();
  const accepted = useValue(loginAgreementProvider);

  const setAccepted = (next: boolean) => {
    container.notifier(loginAgreementProvider).state = next;
  };

  /** Answers whether a sign-in may begin; a person who hasn't agreed yet is asked. */
  const ensureAccepted = async () => {
    if (container.read(loginAgreementProvider)) return true;
    const agreed = (await showAuthAgreementPrompt(navigator)) && stillHere();
    if (agreed) setAccepted(true);
    return agreed;
  };

  return { accepted, setAccepted, ensureAccepted };
}
