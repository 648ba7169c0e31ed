import type { AppVersionCheckModel, AppVersionReleaseModel } from '#api/app-versions-models.ts';
import type { WireOf } from '#api/json/index.ts';
import type { Area } from '../area.ts';
import { succeed } from '../envelope.ts';

type Release = WireOf<typeof AppVersionReleaseModel>;

/** The newest version of the app. At the start every installed one counts as that. */
export const appVersions = {
  name: 'appVersions',
  open({ api, now }) {
    let latest: Release | undefined;

    api.get('/public/app-versions/check', (c) => {
      const { platform = '', versionName = '', buildNumber } = c.req.query();
      const installed = Number(buildNumber);
      const update = latest && installed < latest.buildNumber ? latest : undefined;
      const isSupported = installed >= (update?.minimumSupportedBuildNumber ?? 0);
      return succeed(c, {
        platform,
        currentVersionName: versionName,
        currentBuildNumber: installed,
        updateAvailable: update !== undefined,
        updateType: !update ? 'NONE' : isSupported ? 'RECOMMENDED' : 'REQUIRED',
        latest,
      } satisfies WireOf<typeof AppVersionCheckModel>);
    });

    return {
      actions: {
        /** Installations below `minimumSupportedBuildNumber` must update, others may. */
        publish: (buildNumber: number, minimumSupportedBuildNumber = 1) => {
          latest = {
            versionName: `1.${buildNumber}.0`,
            buildNumber,
            minimumSupportedBuildNumber,
            releaseNotes: '预约时可以直接选择常用地址\n修复部分机型上图片显示不完整的问题',
            storeUrl: 'https://store.example/lanqihui',
            publishedAt: now().toISOString(),
          };
        },
      },
    };
  },
} satisfies Area;
