/** Which of the device's cameras: the one that looks this way, or a certain one. */
export type CameraChoice = { readonly facing: 'user' | 'environment' } | { readonly deviceId: string };

/** An open camera. It sees until it is closed. */
export interface Camera {
  /** Its picture, and its sound if that was asked for. */
  readonly stream: MediaStream;
  /** Cameras of a desktop don't say where they look. */
  readonly facing: 'user' | 'environment' | undefined;
  readonly canFlash: boolean;
  /** Another camera of the device, if there is one. */
  readonly other: CameraChoice | undefined;
  takePicture(withFlash: boolean): Promise<Blob>;
  /** Calls back if another app takes the camera, or if it is unplugged. */
  whenLost(react: () => void): void;
  close(): void;
}

/** Fails with a `NotAllowedError` if the person refused. */
export async function openCamera(
  choice: CameraChoice,
  { withSound }: { readonly withSound: boolean },
): Promise<Camera> {
  const which = 'facing' in choice ? { facingMode: choice.facing } : { deviceId: { exact: choice.deviceId } };
  const stream = await navigator.mediaDevices.getUserMedia({
    audio: withSound,
    video: { ...which, width: { ideal: 1280 }, height: { ideal: 720 }, frameRate: { ideal: 30 } },
  });
  const [track] = stream.getVideoTracks() as [MediaStreamTrack];
  // Firefox has none.
  const capture = 'ImageCapture' in window ? new ImageCapture(track) : undefined;
  const { fillLightMode = [] } = (await capture?.getPhotoCapabilities().catch(() => undefined)) ?? {};
  const canFlash = fillLightMode.includes('auto');
  const { facingMode, deviceId } = track.getSettings();
  return {
    stream,
    facing: facingMode === 'user' || facingMode === 'environment' ? facingMode : undefined,
    canFlash,
    other: await findOther(facingMode, deviceId),
    takePicture: async (withFlash) => {
      // Some cameras can't leave their video for a photo.
      const photo = await capture
        ?.takePhoto(canFlash ? { fillLightMode: withFlash ? 'auto' : 'off' } : {})
        .catch(() => undefined);
      return photo ?? encode(await frameOf(stream));
    },
    whenLost: (react) => track.addEventListener('ended', react),
    close: () => {
      for (const each of stream.getTracks()) each.stop();
    },
  };
}

async function findOther(facingMode: string | undefined, deviceId: string | undefined) {
  const devices = await navigator.mediaDevices.enumerateDevices();
  const cameras = devices.filter(({ kind }) => kind === 'videoinput');
  if (cameras.length < 2) return undefined;
  if (facingMode) return { facing: facingMode === 'user' ? 'environment' : 'user' } as const;
  const next = (cameras.findIndex((camera) => camera.deviceId === deviceId) + 1) % cameras.length;
  return cameras[next];
}

async function frameOf(stream: MediaStream): Promise<ImageBitmap> {
  const video = document.createElement('video');
  video.muted = true;
  video.srcObject = stream;
  await video.play();
  return createImageBitmap(video);
}

async function encode(frame: ImageBitmap): Promise<Blob> {
  const canvas = new OffscreenCanvas(frame.width, frame.height);
  canvas.getContext('bitmaprenderer')?.transferFromImageBitmap(frame);
  return canvas.convertToBlob({ type: 'image/jpeg', quality: 0.92 });
}
