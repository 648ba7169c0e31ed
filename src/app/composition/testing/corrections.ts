/** What the app notes by itself, what says which thing it is about, and what only proves who somebody is. */
const fieldsNobodyEdits =
  /^(id|.+(Id|Ids|At)|workerNo|key|kind|seen|post|comment|audience|targetType|proof|code|(province|city|district)Name)$/;

/** An id, or whose notices. */
const isAbout = /^(.*[\da-f]{8}-[\da-f-]{27}|customer)$/;

/** Another choice where only some are valid. */
const otherChoices: Readonly<Record<string, string>> = {
  AGREE: 'REJECT',
  REJECT: 'AGREE',
  CUSTOMER: 'WORKER',
  BUG: 'SUGGESTION',
  FEMALE: 'MALE',
  OFFLINE: 'AVAILABLE',
  depart: 'complete',
  complete: 'end-fulfillment',
  'end-fulfillment': 'complete',
};

/** The files that a corrected input may name. */
export const otherFiles = ['other.jpg', 'other.mp4'] as const;

/** An input with each of the things that a person chooses in it changed, one at a time. */
export function* correctionsOf(input: unknown): Generator<unknown> {
  if (typeof input === 'string' && !isAbout.test(input)) yield otherText(input);
  else if (typeof input === 'number') yield input - 1;
  else if (typeof input === 'boolean') yield !input;
  else if (Array.isArray(input)) {
    if (input.length === 0) yield [otherFiles[0]];
    for (const other of correctionsOf(input[0])) yield [other, ...input.slice(1)];
  } else if (Object.getPrototypeOf(input ?? 0) === Object.prototype) {
    for (const [name, value] of Object.entries(input as object)) {
      if (fieldsNobodyEdits.test(name)) continue;
      for (const other of correctionsOf(value)) yield { ...(input as object), [name]: other };
    }
  }
}

const otherText = (text: string) =>
  otherChoices[text] ??
  otherFiles.find((path) => path.slice(-4) === text.slice(-4)) ??
  (/\d$/.test(text) ? `${text.slice(0, -1)}${9 - Number(text.slice(-1))}` : `${text}，更正`);
