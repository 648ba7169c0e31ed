import { errorText, requestFailures } from '#core/errors/error-text.ts';

/** The text for any failure around posts. */
export const socialContentErrorMessage = (error: unknown) => errorText(error, undefined, requestFailures);
