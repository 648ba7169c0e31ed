/*
 * Mounts the customer app and, above it, a panel of buttons that each start one place, camera or
 * album flow and print what it gives back. App and panel sit in one provider scope, so the flows
 * get their navigator from the same container the app uses. A click looks up its entry in the
 * table, waits for the promise and puts the result into an output. Notes from callbacks that fire
 * on the way are collected and joined to that result.
 */
import '#shared/ui/theme/theme.css';
import { useState } from 'react';
import { createRoot } from 'react-dom/client';
import { bindingsFor } from '#app/composition/index.ts';
import { CustomerApp } from '#app/customer-app.tsx';
import { AppConfig } from '#core/config/app-config.ts';
import type { CorvaneCameraCaptureResult } from '#core/media/camera-capture.ts';
import { adoptChatPicture, pickChatAlbum } from '#core/media/chat-album.ts';
import { openAddresses } from '#features/address/routes.ts';
import { homeServiceLocationProvider } from '#features/service-location/providers.ts';
import { openHomeLocation } from '#features/service-location/routes.ts';
import { followSurroundings } from '#platform/host/surroundings-style.ts';
import { type Navigator, routeStackProvider } from '#runtime/navigation/index.ts';
import { Container, ProviderScope, useProviders, useValue } from '#runtime/providers/index.ts';
import { openCameraCapture, pickLocation } from '#shared/presentation/routes.ts';

// The whole app, with a door to each page about places. Sign in, open one, and see what it gives back.

const doors: Readonly<Record<string, (navigator: Navigator) => Promise<unknown>>> = {
  管理地址: openAddresses,
  首页位置: openHomeLocation,
  发送位置: async (navigator) =>
    nameOf(
      await pickLocation(navigator, {
        title: '选择位置',
        searchHint: '搜索地点，或从附近地点中选择',
        layout: 'customer',
      }),
    ),
  拍摄: async (navigator) => describe(await openCameraCapture(navigator, { kind: 'photoOrVideo' })),
  聊天相册: async () => {
    const received: unknown[] = [];
    const choices = await pickChatAlbum({
      // Keeps the first element of the cover list only, as a sign that the callback fired.
      onCover: ([first]) => received.push(first),
      onVideoSelected: () => received.push('等一下'),
      onRefused: (reason) => received.push(reason),
    });
    const items = await Promise.all(
      choices.map(async ({ type, file, cover }) => {
        // A video keeps the name of the chosen file. Other types are adopted first and are known
        // by the path that comes back.
        const name = type === 'VIDEO' ? file.name : (await adoptChatPicture(file)).path;
        // A video named trip.final.mp4 without a cover gives "mp4:undefined".
        return `${name.split('.').at(-1)}:${cover?.[0]}`;
      }),
    );
    // Read after all items have settled, so notes that callbacks add during adoption are still
    // included, ahead of the items.
    return [...received, ...items].join(' ');
  },
  承诺视频: async (navigator) =>
    describe(
      await openCameraCapture(navigator, {
        kind: 'commitmentVideo',
        promiseText: '本人承诺：如实填写个人信息，按平台规范提供服务，尊重每一位顾客，不私下交易。',
        onDiagnostic: ({ code }) => diagnostics.push(code),
      }),
    ),
};

/**
 * Codes gathered since the last description. The table above may refer to it because its functions
 * run on a click, after the whole module has been evaluated.
 */
const diagnostics: string[] = [];

/**
 * Joins type, file ending, duration and pending codes, and splice(0) empties the codes so that
 * they don't show up again in the next result. Missing parts become empty strings: a capture that
 * returned nothing, with no codes, gives two spaces.
 */
const describe = (taken: Partial<CorvaneCameraCaptureResult> | undefined) =>
  [taken?.type, taken?.path?.split('.').at(-1), taken?.durationSeconds, ...diagnostics.splice(0)].join(' ');

const nameOf = (picked: Awaited<ReturnType<typeof pickLocation>>) => picked?.place?.poiName;

function Doors() {
  const navigator = useProviders().notifier(routeStackProvider);
  const isFirst = useValue(routeStackProvider, (layers) => layers.length === 1);
  const place = useValue(homeServiceLocationProvider, (location) => location?.label);
  const [outcome, setOutcome] = useState<unknown>();
  // Gives way as soon as a page lies on top of the first one. The component stays mounted, so a
  // click that is still waiting can set its outcome, which shows once the stack is back to one
  // layer.
  if (!isFirst) return null;
  return (
    <div style={{ position: 'fixed', top: 8, left: 8, right: 8, fontSize: 14 }}>
      {Object.entries(doors).map(([name, open]) => (
        <button
          key={name}
          type="button"
          style={{ minHeight: 44, margin: 2 }}
          onClick={async () => setOutcome(await open(navigator))}
        >
          {name}
        </button>
      ))}
      <output aria-label="结果">{String(outcome ?? '没有')}</output>，
      <output aria-label="服务位置">{place ?? '没有'}</output>
    </div>
  );
}

await followSurroundings();
createRoot(document.getElementById('root') as HTMLElement).render(
  <ProviderScope container={new Container(bindingsFor(AppConfig.fromEnvironment()))}>
    <CustomerApp />
    <Doors />
  </ProviderScope>,
);
