/** Recognises a video by its first bytes, and only then by its name: cameras name their files as they like. */
export async function videoMimeType(file: File) {
  const start = new TextDecoder('latin1').decode(await file.slice(0, 12).arrayBuffer());
  if (start.length < 12 || start.slice(4, 8) !== 'ftyp') return file.type || 'video/mp4';
  return start.slice(8).trim() === 'qt' ? 'video/quicktime' : 'video/mp4';
}
