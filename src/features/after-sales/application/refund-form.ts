import { asyncProvider, family } from '#runtime/providers/index.ts';
import { withUnsavedAbout } from '#shared/application/unsaved-forms.ts';

interface RefundForm {
  /** The id of the order, or of the application that is changed. */
  readonly about: string;
  readonly description: string;
}

/** What the customer's own words begin with when they ask for money back. */
export const refundFormProvider = family((saved: RefundForm) =>
  asyncProvider('refundForm', (ref) => withUnsavedAbout(ref, 'refund', saved)),
);
