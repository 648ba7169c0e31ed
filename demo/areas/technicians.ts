/*
 * Lists technicians for customers and shows them singly, with the state that belongs to an
 * account: whom it follows and whom it viewed. Both are maps from account to technician's number
 * to time, and share their list route. Describe gathers one profile from the other areas, such as
 * schedules, reviews and travel, and derives the remaining figures from the technician's number,
 * so they repeat after each start. The searches filter, describe, sort and then page. Opening also
 * names the technicians' accounts and fills both lists for the first customer.
 */
import { fileURLToPath } from 'node:url';
import { serveStatic } from '@hono/node-server/serve-static';
import type { Context } from 'hono';
import type { CustomerWorkerModel, CustomerWorkerPageModel } from '#api/customer-workers-models.ts';
import type { WireOf } from '#api/json/index.ts';
import type { AccountFollowing, accountHomepageModel } from '#api/social-content-models.ts';
import type { Area } from '../area.ts';
import { Refusal, succeed } from '../envelope.ts';
import { technicianOf } from '../find-technician.ts';
import { pageOf } from '../page-of.ts';
import { accountIdOf, people } from '../people.ts';
import { metersBetween, type Point } from '../world/places.ts';
import { technicians as everybody, signsOf, type Technician } from '../world/technicians.ts';
import { accountBlocks } from './account-blocks.ts';
import { addresses } from './addresses.ts';
import { bookings, isLocated, serviceOf, timeOfSlot } from './bookings.ts';
import { reviews } from './reviews.ts';
import { sessions } from './sessions.ts';
import { socialContent } from './social-content.ts';
import { timetable } from './timetable.ts';
import { workerProfiles } from './worker-profiles.ts';
import { workerSchedules } from './worker-schedules.ts';
import { workerServiceAreas } from './worker-service-areas.ts';
import { workerShowcase } from './worker-showcase.ts';

type Profile = WireOf<typeof CustomerWorkerModel>;

/**
 * The one account that starts with viewed and followed technicians.
 */
const [customer] = people;
const mediaFolder = fileURLToPath(new URL('../media', import.meta.url));
/**
 * 150 km. Beyond this a single technician isn't shown at all, while the search still lists them,
 * further down.
 */
const anotherCityMeters = 150_000;

/** Who works near a place: the directory in which customers search, with whom they follow and whom they looked at. */
export const technicians = {
  name: 'technicians',
  open({ api, use }) {
    const { accountOf, accountWith } = use(sessions);
    const { find: findAddress } = use(addresses);
    const { expectNoBlock, haveBlock } = use(accountBlocks);
    const { slotsOf, isFree } = use(bookings);
    const { servicesOf } = use(workerSchedules);
    const { travelOf, resting } = use(workerServiceAreas);
    const { impressionOf } = use(reviews);
    const { likesOf } = use(socialContent);
    const { detailsOf } = use(workerShowcase);
    const { mayWork } = use(workerProfiles);
    const { now } = use(timetable);
    /** By account, then by technician's number. */
    const following = new Map<string, Map<string, Date>>();
    const viewed = new Map<string, Map<string, Date>>();
    let copies = 1;
    // Writes name and photo into the account itself, so other areas that look up the account get
    // them as well.
    for (const { name, phone, photoUrl } of everybody) {
      Object.assign(accountWith(phone), { name, avatarUrl: photoUrl });
    }

    // Coordinates win over a saved address. An address without a position gives undefined, just
    // like no place at all.
    const placeOf = (c: Context): Point | undefined => {
      const { addressId, latitude, longitude } = c.req.query();
      if (latitude && longitude) return { latitude: Number(latitude), longitude: Number(longitude) };
      const address = addressId && findAddress(accountOf(c).id, addressId);
      return address && isLocated(address) ? address : undefined;
    };

    /** Leaves out whom somebody doesn't want to meet, or who doesn't want to meet them. */
    const mayMeet = (c: Context) => {
      // Reads the caller once and returns the test for the single technicians, so a filter over
      // the whole list doesn't repeat it.
      const { id } = accountOf(c);
      return ({ accountId }: Technician) => !haveBlock(id, accountId);
    };

    const workStatus = (technician: Technician): Profile['workStatus'] => {
      // Resting comes first: somebody who rests is OFFLINE even when marked busy.
      if (resting.has(technician)) return 'OFFLINE';
      return technician.marks.has('busy') ? 'BUSY' : 'AVAILABLE';
    };

    // Builds the profile as seen from a place. The spreads stand after the plain fields on
    // purpose: what they contain under the same name replaces the value above, as with the
    // undefined zodiac and constellation.
    const describe = (technician: Technician, place: Point | undefined): Profile => {
      const { workerNo, marks, base, photoUrl } = technician;
      const travel = travelOf(technician);
      // The seed for the invented figures. Digits 12 give 444: 60 + 444 = 504 orders a year, 42 in
      // 30 days, the badge for more than 400, and 94 percent similarity.
      const experience = Number(workerNo.slice(2)) * 37;
      // The one mark that ends in 族 names the ethnicity; without such a mark the default applies.
      const ethnicityName = [...marks].find((mark) => mark.endsWith('族')) ?? '汉族';
      // Without a place the distance is 0, so everybody counts as within their service area.
      const distanceMeters = place ? metersBetween(travel, place) : 0;
      // New technicians get a fixed 6. Rounding makes that 1 order for both 30 and 60 days.
      const yearly = marks.has('new') ? 6 : 60 + (experience % 480);
      // Takes one technician in nine, beginning where the seed says: 444 leaves 3, so indexes 6,
      // 15, 24 and so on. New ones have no fans.
      const fans = everybody.filter((_, index) => (index + experience) % 9 === 0 && !marks.has('new'));
      return {
        accountId: technician.accountId,
        supportedTravelModes: travel.modes,
        workerNo,
        ...detailsOf(technician),
        distanceMeters,
        withinServiceArea: distanceMeters <= travel.radiusMeters,
        realPersonSimilarityPercent: photoUrl ? 90 + (experience % 10) : undefined,
        services: servicesOf(technician),
        gender: technician.gender,
        ethnicityCode: undefined,
        ethnicityName,
        chineseZodiac: undefined,
        constellation: undefined,
        ...signsOf(technician),
        ...impressionOf(workerNo),
        completedOrderCount30d: Math.round(yearly / 12),
        completedOrderCount60d: Math.round(yearly / 6),
        completedOrderCount365d: yearly,
        orderCountDisplay: { count: yearly, label: '年接单', periodDays: 365 },
        serviceCenterName: marks.has('no-centre') ? undefined : `${base.district}${base.name}服务点`,
        serviceCenter: marks.has('no-centre')
          ? undefined
          : { latitude: base.latitude, longitude: base.longitude, coordinateSystem: 'GCJ02' },
        badges: [
          { code: 'REAL_NAME', label: '实名认证', kind: 'TRUST' },
          { code: 'HEALTH_CERTIFICATE', label: '健康证', kind: 'TRUST' },
          ...(yearly > 400 ? [{ code: 'POPULAR', label: '人气技师', kind: 'ACHIEVEMENT' } as const] : []),
        ],
        firstAvailableSlot: slotsOf(technician, 60, 1)[0],
        workStatus: workStatus(technician),
        followerAvatarUrls: fans.flatMap((fan) => fan.photoUrl ?? []).slice(0, 3),
      };
    };

    api.get('/customer/workers/nearby', (c) => {
      const wish = c.req.query();
      const place = placeOf(c);
      const keyword = wish.keyword?.trim() ?? '';
      // A bound that wasn't sent lets everybody pass. A missing value counts as 0, so technicians
      // without a rating drop out once a minimum above 0 is asked for.
      const atLeast = (value: number | null | undefined, least: string | undefined) =>
        !least || (value ?? 0) >= Number(least);
      const atMost = (value: number, most: string | undefined) => !most || value <= Number(most);
      // Filters in two rounds. What the technician's data can answer comes first; distance and
      // rating need the described profile and come after it. An unknown or missing sort falls back
      // to the recommendation.
      const found = everybody
        .filter(mayWork)
        .filter(mayMeet(c))
        .filter((technician) => {
          const { name, workerNo, gender, born } = technician;
          const services = servicesOf(technician);
          const birthYear = Number(born.slice(0, 4));
          // An empty keyword is part of every name and so excludes nobody. Names and services
          // match in part, the number only as a whole, in either case of letters.
          return (
            (name.includes(keyword) ||
              workerNo === keyword.toUpperCase() ||
              services.some((service) => service.name.includes(keyword))) &&
            (!wish.serviceItemId || services.some(({ id }) => id === wish.serviceItemId)) &&
            (!wish.gender || gender === wish.gender) &&
            atLeast(birthYear, wish.minBirthYear) &&
            atMost(birthYear, wish.maxBirthYear)
          );
        })
        .map((technician) => describe(technician, place))
        .filter(
          ({ distanceMeters, averageRating }) =>
            atMost(distanceMeters, wish.maxDistanceMeters) && atLeast(averageRating, wish.minRating),
        )
        .sort(orderings[wish.sort ?? ''] ?? byRecommendation);
      // Repeats the sorted result for load, round after round. Copies get a suffix on workerNo,
      // which keeps the numbers distinct.
      const crowd = Array.from({ length: copies }, (_, copy) =>
        found.map((one) => (copy === 0 ? one : { ...one, workerNo: `${one.workerNo}-${copy}` })),
      ).flat();
      return succeed(c, pageOf(c, crowd, (one) => one) satisfies WireOf<typeof CustomerWorkerPageModel>);
    });

    // Who can take exactly this booking. The start must be among the offered slots for the full
    // length, and the technician must be free for all of it; a 60-minute service taken twice needs
    // 120 minutes.
    api.get('/customer/workers/available', (c) => {
      const { workerNo, serviceItemId, addressId, date = '', startTime = '', quantity } = c.req.query();
      const address = findAddress(accountOf(c).id, addressId);
      // With an address that has no position the place is undefined, and the filter below then
      // lets nobody through.
      const place = isLocated(address) ? address : undefined;
      const minutes = serviceOf(serviceItemId).durationMinutes * Number(quantity);
      const startAt = timeOfSlot({ date, startTime });
      const free = everybody
        .filter(mayWork)
        .filter(mayMeet(c))
        .filter(
          (technician) =>
            (!workerNo || technician.workerNo === workerNo) &&
            servicesOf(technician).some(({ id }) => id === serviceItemId) &&
            !resting.has(technician) &&
            place &&
            metersBetween(travelOf(technician), place) <= travelOf(technician).radiusMeters &&
            isFree(technician, startAt, minutes) &&
            slotsOf(technician, minutes).some((slot) => slot.date === date && slot.startTime === startTime),
        )
        .map((technician) => describe(technician, place))
        .sort(byRecommendation);
      return succeed(
        c,
        pageOf(c, free, (one) => one),
      );
    });

    // Two routes with one body; they differ in path, map and the name of the time field in the
    // answer.
    for (const [path, lists, time] of [
      ['following', following, 'followedAt'],
      ['view-history', viewed, 'lastViewedAt'],
    ] as const) {
      api.get(`/customer/workers/${path}`, (c) => {
        const place = placeOf(c);
        // Sorted by time here, since a Map keeps a number at its first position even when its date
        // is renewed.
        const newestFirst = [...(lists.get(accountOf(c).id) ?? [])]
          .map(([workerNo, at]) => ({ technician: technicianOf(workerNo), at }))
          .filter(({ technician }) => mayMeet(c)(technician))
          .sort((one, other) => other.at.getTime() - one.at.getTime());
        return succeed(
          c,
          pageOf(c, newestFirst, ({ technician, at }) => ({
            worker: describe(technician, place),
            [time]: at.toISOString(),
          })),
        );
      });
    }
    api.delete('/customer/workers/view-history', (c) => {
      viewed.delete(accountOf(c).id);
      return succeed(c, {});
    });
    api.delete('/customer/workers/view-history/:workerNo', (c) => {
      // An account without a history, or a number that isn't in it, still gets a success.
      viewed.get(accountOf(c).id)?.delete(c.req.param('workerNo'));
      return succeed(c, {});
    });
    // Stands after nearby, available, following and view-history, because Hono tries handlers in
    // order of registration; earlier, this pattern would take those words for a workerNo.
    api.get('/customer/workers/:workerNo', (c) => {
      const technician = technicianOf(c.req.param('workerNo'));
      const place = placeOf(c);
      // Only checked when a place is known; without one the profile is shown to everybody.
      if (place && metersBetween(travelOf(technician), place) > anotherCityMeters) {
        throw new Refusal(409, 'CUSTOMER_WORKER_NOT_AVAILABLE', '该技师暂不服务你所在的城市');
      }
      return succeed(c, describe(technician, place));
    });
    api.post('/customer/workers/:workerNo/view', (c) => {
      note(viewed, accountOf(c).id, technicianOf(c.req.param('workerNo')), now());
      return succeed(c, {});
    });

    // Counted from the lists of all accounts at each call, so no separate counter can drift.
    const fansOf = ({ workerNo }: Technician) =>
      [...following.values()].filter((followed) => followed.has(workerNo)).length;
    // Finds a technician by account, refusing unknown accounts first and blocked pairs second. The
    // homepage and the follow route share it.
    const byAccount = (c: Context) => {
      const technician = everybody.find(({ accountId }) => accountId === c.req.param('accountId'));
      if (!technician) throw new Refusal(404, 'ACCOUNT_NOT_FOUND', '用户不存在');
      expectNoBlock(accountOf(c).id, technician.accountId);
      return technician;
    };
    api.get('/account/profiles/:accountId/homepage', (c) => {
      const technician = byAccount(c);
      return succeed(c, {
        profile: {
          id: technician.accountId,
          displayName: detailsOf(technician).displayName,
          avatarUrl: detailsOf(technician).avatarUrl,
          followCount: fansOf(technician),
          likeCount: likesOf(technician.accountId),
          isFollowing: Boolean(following.get(accountOf(c).id)?.has(technician.workerNo)),
          qualificationDisclosure: qualificationsOf(technician),
        },
      } satisfies WireOf<ReturnType<typeof accountHomepageModel>>);
    });
    api.get(
      '/public/workers/:workerNo/:document',
      serveStatic({ root: mediaFolder, rewriteRequestPath: () => 'posts/certificate.webp' }),
    );

    // Works on a copy of the account's list and then puts it in place; an account without a list
    // starts with an empty one. A date adds or renews the entry, undefined removes it.
    const follow = (accountId: string, technician: Technician, at: Date | undefined) => {
      const followed = new Map(following.get(accountId));
      if (at) followed.set(technician.workerNo, at);
      else followed.delete(technician.workerNo);
      following.set(accountId, followed);
    };
    api.on(['PUT', 'DELETE'], '/account/profiles/:accountId/follow', (c) => {
      const technician = byAccount(c);
      const isFollowing = c.req.method === 'PUT';
      follow(accountOf(c).id, technician, isFollowing ? now() : undefined);
      // Counted after the change, so the answer already includes the caller.
      return succeed(c, { following: isFollowing, followCount: fansOf(technician) } satisfies WireOf<
        typeof AccountFollowing
      >);
    });

    const hoursAgo = (hours: number) => new Date(now().getTime() - hours * 3_600_000);
    // Twelve views, 1, 18, 35 and up to 188 hours ago. Indexes 2, 5, 8 and 11 are also followed,
    // since 120, 300, 480 and 660 hours.
    everybody.slice(0, 12).forEach((technician, index) => {
      note(viewed, accountIdOf(customer), technician, hoursAgo(index * 17 + 1));
      if (index % 3 === 2) follow(accountIdOf(customer), technician, hoursAgo(index * 60));
    });

    return {
      describe,
      actions: {
        /** Lets everybody stand so many times in the directory, for whoever measures long lists. */
        multiply: (times: number) => {
          // Applies to the nearby search only; 1 restores the normal length.
          copies = times;
        },
      },
    };
  },
} satisfies Area;

/** Remembers a technician for an account. */
function note(lists: Map<string, Map<string, Date>>, accountId: string, { workerNo }: Technician, at: Date) {
  // Replaces the account's list by a copy with the new entry. A second view of the same technician
  // renews the time instead of adding a line.
  lists.set(accountId, new Map(lists.get(accountId)).set(workerNo, at));
}

const byDistance = (one: Profile, other: Profile) => one.distanceMeters - other.distanceMeters;

/** Who can come at all stands first; then a better rating makes up for a longer way. */
function byRecommendation(one: Profile, other: Profile) {
  // The lowest sum stands first. One rating point weighs 8 km: 3000 m at 4.8 gives -35400 and
  // beats 1000 m at 4.0 with -31000. No rating counts as 4.5. Being out of the area weighs ten
  // times as much as being offline, so those stand last.
  const penalty = ({ withinServiceArea, workStatus, averageRating, distanceMeters }: Profile) =>
    (withinServiceArea ? 0 : 1e7) +
    (workStatus === 'OFFLINE' ? 1e6 : 0) +
    distanceMeters -
    (averageRating ?? 4.5) * 8000;
  return penalty(one) - penalty(other);
}

const orderings: Readonly<Record<string, (one: Profile, other: Profile) => number>> = {
  DISTANCE: byDistance,
  // Equal ratings are settled by distance. No rating counts as 0 here and goes to the end, unlike
  // in the recommendation.
  RATING: (one, other) => (other.averageRating ?? 0) - (one.averageRating ?? 0) || byDistance(one, other),
};

/**
 * Put together from the technician's own data. The image paths lead to the public document route
 * above, which answers with the same picture for each of them. New technicians have no
 * certificates.
 */
const qualificationsOf = ({ workerNo, name, base, marks }: Technician) => ({
  businessLicense: {
    enterpriseName: `${base.city}${base.district}${name}推拿工作室`,
    creditCode: `92330106MA2${workerNo}X7K`,
    enterpriseType: '个体工商户',
    registeredAddress: base.formattedAddress,
    businessScope: '养生保健服务（非医疗）',
    validPeriod: '长期',
    imagePath: `/public/workers/${workerNo}/business-license`,
  },
  professionalCertificates: marks.has('new')
    ? []
    : [{ imagePath: `/public/workers/${workerNo}/certificate` }],
});
