const key = 'host.privacyConsent';

export function isConsentAccepted(): boolean {
  return localStorage.getItem(key) !== null;
}

export function acceptConsent(): boolean {
  localStorage.setItem(key, 'accepted');
  return true;
}
