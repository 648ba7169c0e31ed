import { type AccessToken, Endpoint, path, shortTimeoutMs } from './endpoint.ts';
import { WorkerCommercialPolicyModel } from './worker-commercial-policy-models.ts';

export type TravelPolicy = Pick<
  WorkerCommercialPolicyModel,
  'supportedTravelModes' | 'freeTravelEnabled' | 'freeTravelDistanceMeters'
>;

/** On which terms a technician travels. */
export class WorkerCommercialPolicyApi extends Endpoint {
  protected override readonly timeoutMs = shortTimeoutMs;

  get(accessToken: AccessToken) {
    return this.call('GET', path`/worker/commercial-policy`, WorkerCommercialPolicyModel, {
      accessToken,
      headers: { 'Content-Type': 'application/json' },
    });
  }

  updateTravel(
    accessToken: AccessToken,
    { supportedTravelModes, freeTravelEnabled, freeTravelDistanceMeters }: TravelPolicy,
  ) {
    return this.call('PUT', path`/worker/travel-policy`, WorkerCommercialPolicyModel, {
      accessToken,
      body: {
        supportedTravelModes,
        freeTravelEnabled,
        freeTravelDistanceMeters: freeTravelEnabled ? freeTravelDistanceMeters : 0,
      },
    });
  }
}
