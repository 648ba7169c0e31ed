/** How a position is asked for. */
export interface DeviceLocationPolicy {
  /** What the person reads before the system asks for the permission. */
  readonly use: string;
  readonly timeoutMs: number;
  readonly locationTimeoutSeconds: number;
  /** A rough position may come from what the phone remembers. */
  readonly precise: boolean;
  /** More exact inside of buildings, but slower. */
  readonly waitForLatestWifi: boolean;
  readonly desiredAccuracyMeters: number;
  readonly maxAcceptedAccuracyMeters?: number;
  readonly requestAddress: boolean;
}

const verification = '用于技师到达打卡及服务过程的位置核验，确认履约地点。拒绝后无法完成需要定位的履约操作。';

export const deviceLocationPolicies = {
  homeDisplay: {
    use: '用于在首页确定当前位置、展示附近技师及距离。拒绝后仍可手动选择服务地址。',
    timeoutMs: 12_000,
    locationTimeoutSeconds: 3,
    precise: false,
    waitForLatestWifi: false,
    desiredAccuracyMeters: 100,
    requestAddress: false,
  },
  serviceAddress: {
    use: '用于获取当前位置并填写上门服务地址，供技师导航。拒绝后仍可通过搜索选择服务地址。',
    timeoutMs: 18_000,
    locationTimeoutSeconds: 10,
    precise: true,
    waitForLatestWifi: true,
    desiredAccuracyMeters: 30,
    maxAcceptedAccuracyMeters: 30,
    requestAddress: true,
  },
  businessVerificationPrecise: {
    use: verification,
    timeoutMs: 18_000,
    locationTimeoutSeconds: 6,
    precise: true,
    waitForLatestWifi: true,
    desiredAccuracyMeters: 10,
    requestAddress: false,
  },
  arrivalVerification: {
    use: verification,
    timeoutMs: 18_000,
    locationTimeoutSeconds: 10,
    precise: true,
    waitForLatestWifi: false,
    desiredAccuracyMeters: 30,
    maxAcceptedAccuracyMeters: 30,
    requestAddress: false,
  },
} satisfies Record<string, DeviceLocationPolicy>;

/** What a position is needed for: it decides how exact it has to be and how long the phone may look for it. */
export type DeviceLocationPurpose = keyof typeof deviceLocationPolicies;
