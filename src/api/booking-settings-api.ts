import { BookingSettingsModel } from './booking-settings-models.ts';
import { Endpoint, path, shortTimeoutMs } from './endpoint.ts';

/** The platform's rules for bookings. */
export class BookingSettingsApi extends Endpoint {
  protected override readonly timeoutMs = shortTimeoutMs;
  protected override readonly failureTexts = { timeout: '预约规则加载超时，请稍后重试' };

  get() {
    return this.call('GET', path`/public/booking-settings`, BookingSettingsModel);
  }
}
