/** One file of a multipart form. */
export interface UploadFilePart {
  readonly field: string;
  readonly content: Blob;
  readonly fileName: string;
  readonly contentType?: string;
}

export function uploadFileFromBytes(
  field: string,
  bytes: Uint8Array<ArrayBuffer>,
  fileName: string,
  contentType?: string,
): UploadFilePart {
  return { field, content: new Blob([bytes]), fileName, contentType };
}

/**
 * The body of a form upload, its fields before its files. It only refers to the files: none is read before it
 * is sent, and the same body can be sent again. `FormData` would do, but it changes line breaks.
 */
export function multipartForm(fields: Readonly<Record<string, string>>, files: readonly UploadFilePart[]) {
  const boundary = `form-${crypto.randomUUID()}`;
  const parts: BlobPart[] = [];
  const add = (headers: string, content: BlobPart) =>
    parts.push(`--${boundary}\r\nContent-Disposition: form-data; ${headers}\r\n\r\n`, content, '\r\n');

  for (const [name, value] of Object.entries(fields)) add(`name="${quotable(name)}"`, value);
  for (const { field, content, fileName, contentType = 'application/octet-stream' } of files) {
    add(
      `name="${quotable(field)}"; filename="${quotable(fileName)}"\r\nContent-Type: ${contentType}`,
      content,
    );
  }
  return new Blob([...parts, `--${boundary}--\r\n`], { type: `multipart/form-data; boundary=${boundary}` });
}

const escapes: Record<string, string> = { '"': '%22', '\r': '%0D', '\n': '%0A' };
const quotable = (name: string) => name.replace(/["\r\n]/g, (character) => escapes[character] ?? '');
