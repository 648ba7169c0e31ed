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
  /** Refers to the file; its bytes stay on the disk. */
  readonly content: Blob;
  readonly checksum: string;
  /** The whole file's, with the last part of a verifying read. */
  readonly fileChecksum?: string;
}

const pieceBytes = 1024 * 1024;

/** The checksum of a file of any size. */
export async function hashFile(file: Blob) {
  const hash = await createSHA256();
  for await (const piece of piecesOf(file)) hash.update(piece);
  return hash.digest();
}

/** Works out the checksums of the parts that matter, in order, one whenever it is asked for. */
export async function* hashParts(request: VideoPartsRequest): AsyncGenerator<VideoPart, undefined> {
  const { file, partSizeBytes, uploadedParts, verifying } = request;
  const wholeHash = await createSHA256();
  const partHash = await createSHA256();
  for (let number = 1, start = 0; start < file.size; number += 1, start += partSizeBytes) {
    if (uploadedParts.has(number) && !verifying) continue;
    const content = file.slice(start, start + partSizeBytes);
    partHash.init();
    for await (const piece of piecesOf(content)) {
      partHash.update(piece);
      if (verifying) wholeHash.update(piece);
    }
    const isLast = start + partSizeBytes >= file.size;
    yield {
      number,
      content,
      checksum: partHash.digest(),
      fileChecksum: verifying && isLast ? wholeHash.digest() : undefined,
    };
  }
}

/** A little at a time, so that a video never lies in memory. */
async function* piecesOf(blob: Blob) {
  for (let start = 0; start < blob.size; start += pieceBytes) {
    yield new Uint8Array(await blob.slice(start, start + pieceBytes).arrayBuffer());
  }
}
