/*
 * Keeps where each technician travels from, how far and on what terms, and who is resting now.
 * Technicians read and change their own through the routes, and an action can set the rest from
 * outside. The PUT routes for the area and the travel policy write to the same Travel record
 * through change, and each looks at the other's value so that the free distance fits the radius.
 * Answers are built from the state after the change.
 */
import type { Context } from 'hono';
import type { WireOf } from '#api/json/index.ts';
import type { WorkerCommercialPolicyModel } from '#api/worker-commercial-policy-models.ts';
import type { ServiceAreaDraft } from '#api/worker-service-area-api.ts';
import type { WorkerServiceAreaModel } from '#api/worker-service-area-models.ts';
import type { Area } from '../area.ts';
import { Refusal, succeed } from '../envelope.ts';
import { technicianOf, technicianWith } from '../find-technician.ts';
import { type Technician, technicians } from '../world/technicians.ts';
import { sessions } from './sessions.ts';

/** From where, how far and on which terms a technician travels. */
interface Travel extends ServiceAreaDraft {
  readonly modes: readonly string[];
  /** Up to here customers pay no fare. */
  readonly freeMeters: number;
}

/**
 * Kilometres here, but metres in the radius limits and in Travel.
 */
const distanceOptionsKilometers = [1, 2, 3, 5, 8, 10, 15, 20, 25, 30, 50];
const minimumRadiusMeters = 3000;
const maximumRadiusMeters = 30_000;

/** Where technicians work and whether they take orders now, for them to set and for customers to find. */
export const workerServiceAreas = {
  name: 'workerServiceAreas',
  open({ api, use }) {
    const { accountOf } = use(sessions);
    // Starting values come from usualTravel: a radius of 15,000 metres or more brings 3000 free
    // metres, a smaller one none. Later changes put a new object in the map, so a Travel fetched
    // earlier doesn't follow them.
    const travels = new Map(technicians.map((technician) => [technician, usualTravel(technician)]));
    const travelOf = (technician: Technician) => travels.get(technician) as Travel;
    /** Who takes no orders now. */
    const resting = new Set(technicians.filter(({ marks }) => marks.has('offline')));

    const mine = (c: Context) => technicianWith(accountOf(c));
    const change = (c: Context, changes: Partial<Travel>) => {
      const technician = mine(c);
      travels.set(technician, { ...travelOf(technician), ...changes });
    };

    const area = (c: Context): WireOf<typeof WorkerServiceAreaModel> => {
      const technician = mine(c);
      const { latitude, longitude, locationName, serviceRegion, radiusMeters } = travelOf(technician);
      return {
        serviceRegion,
        latitude,
        longitude,
        locationName,
        radiusMeters,
        locationReady: true,
        workStatus: resting.has(technician) ? 'OFFLINE' : 'AVAILABLE',
        minimumRadiusMeters,
        defaultRadiusMeters: 10_000,
        maximumRadiusMeters,
      };
    };
    api.get('/worker/service-area', (c) => succeed(c, area(c)));
    api.put('/worker/service-area', async (c) => {
      const draft: ServiceAreaDraft = await c.req.json();
      // Both limits are allowed values: 3000 and 30,000 metres pass. The check comes before
      // change, so a refused draft leaves the old area in place.
      if (draft.radiusMeters < minimumRadiusMeters || draft.radiusMeters > maximumRadiusMeters) {
        throw new Refusal(422, 'SERVICE_RADIUS_INVALID', '服务半径超出平台允许的范围');
      }
      const { freeMeters } = travelOf(mine(c));
      // A place without a region forgets that of the last one.
      const { serviceRegion } = draft;
      // Naming serviceRegion after the spread writes undefined over the old region when the draft
      // has none; the spread alone would leave it. A smaller radius pulls the free distance down
      // with it: 12,000 free metres become 8000 with a radius of 8000, and a larger radius later
      // doesn't bring them back.
      change(c, { ...draft, serviceRegion, freeMeters: Math.min(freeMeters, draft.radiusMeters) });
      return succeed(c, area(c));
    });
    api.put('/worker/work-status', async (c) => {
      const { status } = await c.req.json();
      if (status === 'AVAILABLE') resting.delete(mine(c));
      else resting.add(mine(c));
      return succeed(c, area(c));
    });

    const policy = (c: Context): WireOf<typeof WorkerCommercialPolicyModel> => {
      const technician = mine(c);
      const { modes, freeMeters } = travelOf(technician);
      // There is no separate switch: free travel is on as long as freeMeters is above zero.
      return {
        workerNo: technician.workerNo,
        supportedTravelModes: modes,
        distanceOptionsKilometers,
        freeTravelEnabled: freeMeters > 0,
        freeTravelDistanceMeters: freeMeters,
        freeTravelUsesPlatformDefault: false,
      };
    };
    api.get('/worker/commercial-policy', (c) => succeed(c, policy(c)));
    api.put('/worker/travel-policy', async (c) => {
      const { supportedTravelModes, freeTravelEnabled, freeTravelDistanceMeters } = await c.req.json();
      if (supportedTravelModes.length === 0) {
        throw new Refusal(422, 'TRAVEL_MODE_REQUIRED', '请至少保留一种出行方式');
      }
      // A distance equal to the radius passes. The check applies even when free travel is being
      // switched off.
      if (freeTravelDistanceMeters > travelOf(mine(c)).radiusMeters) {
        throw new Refusal(422, 'FREE_TRAVEL_TOO_FAR', '免费公里数不能超过服务半径');
      }
      // Switching off stores 0, so the earlier distance is gone and has to be sent anew to switch
      // free travel on again.
      change(c, {
        modes: supportedTravelModes,
        freeMeters: freeTravelEnabled ? freeTravelDistanceMeters : 0,
      });
      return succeed(c, policy(c));
    });

    return {
      travelOf,
      resting,
      actions: {
        /** The technician goes home, or takes orders again. */
        rest: (workerNo: string, isResting = true) => {
          if (isResting) resting.add(technicianOf(workerNo));
          else resting.delete(technicianOf(workerNo));
        },
      },
    };
  },
} satisfies Area;

/** Around the corner of the place, where customers live as well. */
const usualTravel = ({ base, radiusMeters, marks }: Technician): Travel => ({
  latitude: base.latitude + 0.0009,
  longitude: base.longitude + 0.0007,
  locationName: base.name,
  serviceRegion: { province: base.province, city: base.city, district: base.district },
  radiusMeters,
  modes: marks.has('taxi') ? ['TAXI'] : marks.has('transit') ? ['TRANSIT'] : ['TAXI', 'TRANSIT'],
  freeMeters: radiusMeters >= 15_000 ? 3000 : 0,
});
