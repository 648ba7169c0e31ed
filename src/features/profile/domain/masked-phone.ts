/** Hides the middle of a phone number of this form. Anything else, such as one that is masked already, stays. */
export const maskedPhone = (phone: string, form: RegExp) =>
  form.test(phone) ? `${phone.slice(0, 3)}****${phone.slice(-4)}` : phone;

/** Eleven characters of any kind but the mask's. */
export const plainPhone = /^[^*]{11}$/;
