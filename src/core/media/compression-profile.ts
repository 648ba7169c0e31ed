interface CompressionAttempt {
  readonly minimumSide: number;
  readonly quality: number;
}

/** How small a general upload image should become, and what is tried for it in turn. */
export interface CompressionProfile {
  readonly targetBytes: number;
  readonly attempts: readonly [CompressionAttempt, ...CompressionAttempt[]];
  /** For a format without a quality to choose. */
  readonly fallbackSide: number;
}

const kib = 1024;
const mib = 1024 * kib;

export function compressionProfile(sourceBytes: number): CompressionProfile {
  const { targetBytes, side } = budget(sourceBytes);
  const fallbackSide = Math.round(side * 0.68);
  return {
    targetBytes,
    attempts: [
      { minimumSide: side, quality: 88 },
      { minimumSide: side, quality: 82 },
      { minimumSide: side, quality: 76 },
      { minimumSide: Math.round(side * 0.82), quality: 74 },
      { minimumSide: fallbackSide, quality: 70 },
    ],
    fallbackSide,
  };
}

function budget(bytes: number) {
  if (bytes <= 256 * kib) return { targetBytes: Math.max(Math.round(bytes * 0.85), 32 * kib), side: 2560 };
  if (bytes <= mib) return { targetBytes: Math.min(Math.round(bytes * 0.72), 640 * kib), side: 2304 };
  if (bytes <= 4 * mib) return { targetBytes: mib, side: 2048 };
  return { targetBytes: 1.25 * mib, side: 1920 };
}
