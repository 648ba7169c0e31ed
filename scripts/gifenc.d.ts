/** The part of the package that is used here; it brings no types of its own. */
declare module 'gifenc' {
  type Palette = number[][];
  type Format = 'rgb565' | 'rgb444' | 'rgba4444';

  interface Encoder {
    writeFrame(
      pixels: Uint8Array,
      width: number,
      height: number,
      options: {
        palette: Palette;
        delay: number;
        transparent: boolean;
        transparentIndex: number;
        dispose: number;
      },
    ): void;
    finish(): void;
    bytes(): Uint8Array;
  }

  const gifenc: {
    GIFEncoder(): Encoder;
    quantize(
      pixels: Uint8Array,
      colors: number,
      options: { format: Format; oneBitAlpha: boolean | number },
    ): Palette;
    applyPalette(pixels: Uint8Array, palette: Palette, format: Format): Uint8Array;
  };
  export default gifenc;
}
