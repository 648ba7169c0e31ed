import { createSHA256 } from 'hash-wasm';

/** How a video is divided, and what of it the backend holds. */
export interface VideoPartsRequest {
  readonly file: Blob;
  readonly partSizeBytes: number;
  readonly uploadedParts: ReadonlySet<number>;
  /** Reads the uploaded parts too, to compare them, and works out the checksum of the whole file. */
  readonly verifying: boolean;
}

/** Checksums are SHA-256 in lower-case hexadecimal. */
export interface VideoPart {
  /** From 1. */
  readonly number: number;
  readonly checksum: string;
  /** Absent for a part that the backend holds. */
  readonly bytes?: Uint8Array<ArrayBuffer>;
  /** The whole file's, with the last part of a verifying read. */
  readonly fileChecksum?: string;
}

/** The checksum of a file of any size, read in small pieces. */
export async function hashFile(file: Blob) {
  const hash = await createSHA256();
  for await (const piece of file.stream()) hash.update(piece);
  return hash.digest();
}

/** Reads the parts that matter, in order and one at a time. */
export async function* readParts(request: VideoPartsRequest): AsyncGenerator<VideoPart, undefined> {
  const { file, partSizeBytes, uploadedParts, verifying } = request;
  const wholeFile = await createSHA256();
  for (let number = 1, start = 0; start < file.size; number += 1, start += partSizeBytes) {
    const isUploaded = uploadedParts.has(number);
    if (isUploaded && !verifying) continue;
    const end = start + partSizeBytes;
    const bytes = new Uint8Array(await file.slice(start, end).arrayBuffer());
    if (verifying) wholeFile.update(bytes);
    yield {
      number,
      checksum: hexadecimal(await crypto.subtle.digest('SHA-256', bytes)),
      bytes: isUploaded ? undefined : bytes,
      fileChecksum: verifying && end >= file.size ? wholeFile.digest() : undefined,
    };
  }
}

function hexadecimal(buffer: ArrayBuffer) {
  return Array.from(new Uint8Array(buffer), (byte) => byte.toString(16).padStart(2, '0')).join('');
}
