import { TintedPicture } from '../icons/tinted-picture.tsx';

/** The picture at the start of a field for signing in. */
export const CorvaneLoginIcon = ({ asset }: { asset: string }) => (
  <TintedPicture asset={asset} color="onSurface" />
);
