import { type ReactNode, useRef } from 'react';
import type { ServicePlace } from '#api/customer-workers-api.ts';
import type { CustomerDrivingRouteModel, CustomerWorkerModel } from '#api/customer-workers-models.ts';
import { useValue } from '#runtime/providers/index.ts';
import { workerDistanceText } from '#shared/format/distances.ts';
import { useNearViewport } from '#shared/ui/images/use-near-viewport.ts';
import {
  type CustomerWorkerDrivingRouteQuery,
  customerWorkerDrivingRouteProvider,
} from '../application/driving-routes.ts';

interface WorkerTravelTextProps {
  worker: CustomerWorkerModel;
  /** Where the technician is wanted, as far as it is known. */
  place: ServicePlace | undefined;
  /** Says the way by road, from its length in words and the minutes that it takes. */
  describe: (distance: string, minutes: number) => ReactNode;
}

/** How far away a technician is: by road where that is known, otherwise as the crow flies. */
export function WorkerTravelText({ worker, place, describe }: WorkerTravelTextProps) {
  const { latitude, longitude } = place ?? {};
  const box = useRef<HTMLSpanElement>(null);
  const isNear = useNearViewport(box);
  const straightLine = `直线${workerDistanceText(worker.distanceMeters)}`;
  if (!worker.serviceCenter || latitude === undefined || longitude === undefined) return straightLine;
  if (!isNear) return <span ref={box}>路程计算中</span>;
  return (
    <DrivingRoute
      query={{ workerNo: worker.workerNo, latitude, longitude }}
      describe={({ distanceMeters, durationSeconds }) =>
        describe(workerDistanceText(distanceMeters), arrivalMinutes(durationSeconds))
      }
      otherwise={straightLine}
    />
  );
}

interface DrivingRouteProps {
  query: CustomerWorkerDrivingRouteQuery;
  describe: (route: CustomerDrivingRouteModel) => ReactNode;
  otherwise: string;
}

function DrivingRoute({ query, describe, otherwise }: DrivingRouteProps) {
  return useValue(customerWorkerDrivingRouteProvider(query)).match<ReactNode>({
    value: describe,
    error: () => otherwise,
    loading: () => '路程计算中',
  });
}

const arrivalMinutes = (seconds: number) => Math.min(1440, Math.max(1, Math.ceil(seconds / 60)));
