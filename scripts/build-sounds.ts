/**
 * Makes the sounds of the chat: `npx tsx scripts/build-sounds.ts`. Needs the Debian package `lame`.
 * Each is a few soft strokes, like those on a small wooden bar.
 */
import { execFileSync } from 'node:child_process';

const sampleRate = 44_100;

interface Stroke {
  /** In seconds from the beginning. */
  readonly at: number;
  readonly hertz: number;
  /** From 0 to 1. */
  readonly loud: number;
  /** Seconds until it has faded to a third. */
  readonly fades: number;
}

const sounds: Record<string, readonly Stroke[]> = {
  notification: [
    { at: 0, hertz: 880, loud: 0.32, fades: 0.09 },
    { at: 0.11, hertz: 1318.5, loud: 0.36, fades: 0.14 },
  ],
  'message-sent': [
    { at: 0, hertz: 659.3, loud: 0.16, fades: 0.03 },
    { at: 0.045, hertz: 987.8, loud: 0.22, fades: 0.05 },
  ],
};

for (const [name, strokes] of Object.entries(sounds)) {
  const length = Math.max(...strokes.map(({ at, fades }) => at + 6 * fades));
  const samples = Int16Array.from({ length: Math.ceil(length * sampleRate) }, (_, index) => {
    const time = index / sampleRate;
    return 0x7fff * strokes.reduce((sum, stroke) => sum + heard(stroke, time - stroke.at), 0);
  });
  const settings = ['--quiet', '-r', '-s', '44.1', '--bitwidth', '16', '-m', 'm', '-b', '64'];
  execFileSync('lame', [...settings, '-', `src/assets/chat/${name}.mp3`], { input: samples });
}

function heard({ hertz, loud, fades }: Stroke, time: number): number {
  if (time < 0) return 0;
  const angle = 2 * Math.PI * hertz * time;
  // A bar's first overtone is nearly four times as high and fades sooner.
  const tone = Math.sin(angle) + 0.25 * Math.sin(3.93 * angle) * Math.exp(-time / (fades / 4));
  const attack = Math.min(1, time / 0.003);
  return loud * tone * attack * Math.exp(-time / fades);
}
