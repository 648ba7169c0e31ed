import { Endpoint, path, shortTimeoutMs } from './endpoint.ts';
import { HomeBannerModel } from './home-banners-models.ts';
import { itemsOf } from './json/index.ts';

export class HomeBannersApi extends Endpoint {
  protected override readonly timeoutMs = shortTimeoutMs;

  list() {
    return this.call('GET', path`/public/home-banners`, itemsOf(HomeBannerModel));
  }
}
