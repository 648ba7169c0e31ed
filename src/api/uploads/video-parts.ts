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

const hashedPieceBytes = 1024 * 1024;

/** The checksum of a file of any size: only a small piece of it lies in memory at a time. */
export async function hashFile(file: Blob) {
  const hash = await createSHA256();
  for (let start = 0; start < file.size; start += hashedPieceBytes) {
    hash.update(await bytesOf(file.slice(start, start + hashedPieceBytes)));
  }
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
    const bytes = await bytesOf(file.slice(start, end));
    if (verifying) wholeFile.update(bytes);
    yield {
      number,
      checksum: hexadecimal(await crypto.subtle.digest('SHA-256', bytes)),
      bytes: isUploaded ? undefined : bytes,
      fileChecksum: verifying && end >= file.size ? wholeFile.digest() : undefined,
    };
  }
}

const bytesOf = async (piece: Blob) => new Uint8Array(await piece.arrayBuffer());

function hexadecimal(buffer: ArrayBuffer) {
  return Array.from(new Uint8Array(buffer), (byte) => byte.toString(16).padStart(2, '0')).join('');
}
