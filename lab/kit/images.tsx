import { useEffect, useState } from 'react';
import { useRoute } from '#runtime/navigation/index.ts';
import { useProviders } from '#runtime/providers/index.ts';
import { pickImages } from '#shared/presentation/routes.ts';
import { useAction } from '#shared/ui/buttons/use-action.ts';
import { CorvaneCachedImage } from '#shared/ui/images/corvane-cached-image.tsx';
import { CorvaneImage } from '#shared/ui/images/corvane-image.tsx';
import {
  CorvaneMediaCloseButton,
  CorvaneMediaOverlayButton,
} from '#shared/ui/images/corvane-media-overlay-button.tsx';
import { CorvaneMediaPlaybackButton } from '#shared/ui/images/corvane-media-playback-button.tsx';
import { CorvaneUploadGrid } from '#shared/ui/images/corvane-upload-grid.tsx';
import type { ImageSource } from '#shared/ui/images/image-source.ts';
import hills from '../pictures/hills.svg?no-inline';
import moon from '../pictures/moon.svg?no-inline';
import tea from '../pictures/tea.svg?no-inline';
import { type KitSection, Sample } from './kit-page.tsx';

function Images() {
  const providers = useProviders();
  const route = useRoute();
  const [picked, setPicked] = useState<ImageSource[]>([hills, tea]);
  const add = useAction(async () => {
    const found = await pickImages(providers, route, 'album', {
      limit: 4 - picked.length,
      maximumSide: 1600,
      quality: 78,
    });
    setPicked([...picked, ...found.map(({ file }) => file)]);
  });
  const [isPlaying, setPlaying] = useState(false);
  const [bytes, setBytes] = useState<Blob>();

  useEffect(() => {
    void fetch(moon).then(async (response) => setBytes(await response.blob()));
  }, []);

  return (
    <>
      <Sample name="CorvaneCachedImage: rectangle, circle, contain, kept under a key">
        <CorvaneCachedImage url={hills} width={96} height={72} borderRadius={12} label="山坡上的小屋" />
        <CorvaneCachedImage url={tea} width={56} height={56} shape="circle" />
        <CorvaneCachedImage url={tea} width={72} height={72} fit="contain" />
        <CorvaneCachedImage url={moon} width={72} height={72} cacheKey="kit:moon" testId="kept-image" />
      </Sample>
      <Sample name="no address, an address that fails, a picture of its own in its place">
        <CorvaneCachedImage url=" " width={56} height={56} shape="circle" fallbackIcon="person" />
        <CorvaneCachedImage
          url="/lab/missing.png"
          width={56}
          height={56}
          borderRadius={12}
          fallbackIcon="image"
          testId="failing-image"
        />
        <CorvaneCachedImage url={null} width={56} height={56} fallbackAsset={hills} />
      </Sample>
      <Sample name="CorvaneImage: from bytes, unreadable">
        {bytes && <CorvaneImage image={bytes} width={72} height={72} radius={12} />}
        <CorvaneImage image={new Uint8Array([1, 2, 3])} width={72} height={72} radius={12} />
      </Sample>
      <Sample name="CorvaneUploadGrid: up to 4, while they are sent" bare>
        <CorvaneUploadGrid
          images={picked}
          maxCount={4}
          onAdd={add.run}
          onRemove={(index) => setPicked(picked.filter((_, other) => other !== index))}
        />
      </Sample>
      <Sample name="the same, while they are sent" bare>
        <CorvaneUploadGrid images={[moon]} maxCount={3} enabled={false} onAdd={noop} onRemove={noop} />
      </Sample>
      <Sample name="buttons over media">
        <div style={{ display: 'flex', gap: 12, padding: 12, background: '#555' }}>
          <CorvaneMediaCloseButton onPressed={noop} />
          <CorvaneMediaOverlayButton icon="flash" tooltip="闪光灯" />
          <CorvaneMediaPlaybackButton playing={isPlaying} onPressed={() => setPlaying(!isPlaying)} />
        </div>
      </Sample>
    </>
  );
}

function noop() {}

export const imagesSection: KitSection = { id: 'images', title: '图片与媒体按钮', Pieces: Images };
