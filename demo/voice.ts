const samplesPerSecond = 8000;

/** A recording of so many seconds: three soft notes that come and go, since nobody speaks in the demo. */
export function sampleVoice(seconds: number) {
  const samples = seconds * samplesPerSecond;
  const bytes = new Uint8Array(44 + samples);
  const view = new DataView(bytes.buffer);
  const write = (at: number, text: string) => bytes.set(new TextEncoder().encode(text), at);
  write(0, 'RIFF');
  view.setUint32(4, 36 + samples, true);
  write(8, 'WAVEfmt ');
  view.setUint32(16, 16, true);
  // Uncompressed, one channel, eight bits.
  view.setUint16(20, 1, true);
  view.setUint16(22, 1, true);
  view.setUint32(24, samplesPerSecond, true);
  view.setUint32(28, samplesPerSecond, true);
  view.setUint16(32, 1, true);
  view.setUint16(34, 8, true);
  write(36, 'data');
  view.setUint32(40, samples, true);
  for (let index = 0; index < samples; index += 1) {
    const time = index / samplesPerSecond;
    const pitch = [392, 440, 523][Math.floor(time * 2) % 3] ?? 440;
    const loudness = Math.sin(Math.PI * ((time * 2) % 1)) * 40;
    bytes[44 + index] = 128 + Math.round(Math.sin(2 * Math.PI * pitch * time) * loudness);
  }
  return { type: 'audio/wav', bytes };
}
