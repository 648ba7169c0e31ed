const bars = 31;
const width = 170;
const height = 32;

const clamped = (level: number) => Math.max(0, Math.min(1, level));

/** The line of bars that moves with a voice, from right to left. */
export class Waveform {
  #levels = Array.from({ length: bars }, (_, index) => Math.abs(Math.sin(0.82 * index)) * 0.012 + 0.025);
  #target = 0;
  #smoothed = 0;
  #phase = 0;
  #framesInSilence = 0;

  /** Takes how loud it is, from 0 to 1. */
  hear(amplitude: number): void {
    this.#target = clamped(amplitude);
    this.#framesInSilence = 0;
  }

  /** How loud the newest bar is, in whole percent. */
  get percent(): number {
    return Math.round((this.#levels.at(-1) ?? 0) * 100);
  }

  /** Moves on by a bar, every 50 ms. Returns the bars as the path of an SVG. */
  advance(): string {
    // Without news the line falls back to its breathing.
    if (++this.#framesInSilence > 3) this.#target *= 0.72;
    // It rises fast and falls slowly, as the ear hears it.
    this.#smoothed += (this.#target - this.#smoothed) * (this.#target > this.#smoothed ? 0.62 : 0.18);
    this.#phase += 0.73;
    const breath = (Math.sin(0.37 * this.#phase) * 0.5 + 0.5) * 0.012 + 0.026;
    const voice = this.#smoothed * (Math.abs(Math.sin(this.#phase)) * 0.18 + 0.82);
    this.#levels = [...this.#levels.slice(1), clamped(Math.max(breath, voice))];
    return this.#levels.map(barOf).join('');
  }
}

function barOf(level: number, index: number): string {
  const place = index / (bars - 1);
  const envelope = Math.sin(place * Math.PI) * 0.32 + 0.68;
  const half = (level ** 0.72 * 24 * envelope + 4) / 2;
  return `M${(place * width).toFixed(1)} ${(height / 2 - half).toFixed(1)}v${(2 * half).toFixed(1)}`;
}
