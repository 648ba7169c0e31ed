import type { CSSProperties, Ref } from 'react';
import { forgetImage, type ImageSource, useImageAddress } from './image-source.ts';

interface ImageViewProps {
  source: ImageSource;
  fit: CSSProperties['objectFit'];
  alt?: string;
  onLoaded?: () => void;
  onFailed: () => void;
  className?: string;
  ref?: Ref<HTMLImageElement>;
}

/** The bare `<img>` of any source, once the source has an address. */
export function ImageView({ source, fit, alt = '', onLoaded, onFailed, className, ref }: ImageViewProps) {
  const address = useImageAddress(source, onFailed);
  if (!address) return null;
  return (
    <img
      ref={ref}
      className={className}
      style={{ objectFit: fit }}
      src={address}
      alt={alt}
      draggable={false}
      onLoad={onLoaded}
      onError={() => {
        forgetImage(source);
        onFailed();
      }}
    />
  );
}
