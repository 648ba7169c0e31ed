import { expect, expectTypeOf, test } from 'vitest';
import { DataFormatException } from '#api/client/errors.ts';
import {
  anyAsText,
  boolean,
  dropped,
  integer,
  jsonObject,
  knownText,
  lenient,
  list,
  listOfFitting,
  looseTimestamp,
  type ModelOf,
  mapped,
  number,
  oneOf,
  optional,
  parseJson,
  record,
  text,
  timestamp,
  trueOnlyWhenTrue,
  trueUnlessFalse,
  type WireOf,
  wholeNumber,
  withDefault,
} from './index.ts';

const Sample = record({
  id: text,
  count: integer,
  name: withDefault(text, '匿名'),
  note: optional(text),
  signedAt: dropped(timestamp),
  tags: lenient(list(text), []),
});

test('a declaration gives the type that the app reads and the one that the backend sends', () => {
  expectTypeOf<ModelOf<typeof Sample>>().toEqualTypeOf<{
    readonly id: string;
    readonly count: number;
    readonly name: string;
    readonly tags: readonly string[];
    readonly note?: string | undefined;
  }>();
  expectTypeOf<WireOf<typeof Sample>>().toEqualTypeOf<{
    readonly id: string;
    readonly count: number;
    readonly signedAt: string;
    readonly name?: string | null | undefined;
    readonly note?: string | null | undefined;
    readonly tags?: readonly string[] | null | undefined;
  }>();
});

test('a failure names the way to the value', () => {
  const sample = { id: 'a', count: 1, signedAt: '2027-01-01T08:00:00Z' };
  expect(Sample.fromJson(sample)).toEqual({ id: 'a', count: 1, name: '匿名', tags: [] });
  const read = () =>
    record({ items: list(Sample) }).fromJson({ items: [sample, { ...sample, signedAt: 5 }] });
  expect(read).toThrow(new DataFormatException('items: 1: signedAt: Expected a timestamp'));
});

test.each([
  // reader, accepted values with their results, refused values
  [text, [['', '']], [1, null, undefined]],
  [integer, [[3, 3]], [3.5, '3', null]],
  [
    wholeNumber,
    [
      [3.7, 3],
      [-3.7, -3],
      [-0.5, 0],
    ],
    ['3', null],
  ],
  [number, [[3.5, 3.5]], ['3', null]],
  [
    optional(text),
    [
      [null, undefined],
      [undefined, undefined],
    ],
    [1],
  ],
  [
    withDefault(boolean, true),
    [
      [null, true],
      [false, false],
    ],
    ['false'],
  ],
  [
    lenient(text),
    [
      [1, undefined],
      ['a', 'a'],
    ],
    [],
  ],
  [
    lenient(record({ id: text })),
    [
      ['x', undefined],
      [[], undefined],
    ],
    [{}],
  ],
  [
    trueOnlyWhenTrue,
    [
      [true, true],
      ['true', false],
      [1, false],
      [undefined, false],
    ],
    [],
  ],
  [
    trueUnlessFalse,
    [
      [false, false],
      ['false', true],
      [null, true],
    ],
    [],
  ],
  [listOfFitting(record({ id: text })), [[[1, { id: 'a' }], [{ id: 'a' }]]], [[{}], {}]],
  [
    anyAsText,
    [
      ['a', 'a'],
      [12, '12'],
      [null, 'null'],
      [undefined, 'null'],
    ],
    [],
  ],
  [
    optional(looseTimestamp),
    [
      ['gestern', undefined],
      [null, undefined],
    ],
    [5],
  ],
  [
    knownText({ BUSY: 'busy' }, 'free'),
    [
      ['BUSY', 'busy'],
      ['busy', 'free'],
      ['toString', 'free'],
    ],
    [1, null],
  ],
  [oneOf({ BUSY: 'busy' }), [['BUSY', 'busy']], ['busy', 'toString', 1]],
  [mapped(jsonObject, (value, json) => value === json), [[{}, true]], [[]]],
] as [typeof anyAsText, [unknown, unknown][], unknown[]][])(
  'reads values by kind and mode %#',
  (reader, good, bad) => {
    for (const [json, value] of good) expect(reader.fromJson(json)).toStrictEqual(value);
    for (const json of bad) expect(() => reader.fromJson(json)).toThrow(DataFormatException);
  },
);

test('keeps what JavaScript loses of a number', () => {
  const read = (json: string) => parseJson(`{"at": "2027-01-01T08:00:00.000Z", "n": [${json}], "n\\"": {}}`);
  const exact = record({ n: list(anyAsText) });
  const strict = record({ n: list(integer) });
  expect(exact.fromJson(read('9007199254740993, -1')).n).toEqual(['9007199254740993', '-1']);
  expect(strict.fromJson(read('30')).n).toEqual([30]);
  for (const unusual of ['30.0', '3e1']) {
    expect(read(unusual)).toEqual({ at: '2027-01-01T08:00:00.000Z', n: [30], 'n"': {} });
    expect(() => strict.fromJson(read(unusual))).toThrow(DataFormatException);
  }
  expect(() => parseJson('{"a":1.0,}')).toThrow(DataFormatException);
});

test('reads timestamps with and without a zone', () => {
  const read = (json: string) => timestamp.fromJson(json).getTime();
  const instant = Date.UTC(2027, 0, 2, 3, 4, 5, 678);
  for (const same of [
    '2027-01-02T03:04:05.678Z',
    '2027-01-02 11:04:05.678901+08:00',
    '2027-01-02T11:04:05,678+0800',
    '2027-01-02T11:04:05.678+08',
  ]) {
    expect(read(same)).toBe(instant);
  }
  expect(read('2027-01-02')).toBe(new Date(2027, 0, 2).getTime());
  expect(read('2027-01-02T03:04')).toBe(new Date(2027, 0, 2, 3, 4).getTime());
  for (const malformed of ['', 'heute', '2027-13-01', '2027-01-02T25:00Z', 'Jan 2 2027', '1']) {
    expect(() => read(malformed)).toThrow(DataFormatException);
  }
});
