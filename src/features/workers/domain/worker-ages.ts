/** People think in ages, the backend in years of birth. Either both ends are set, or none. */
interface BirthYears {
  readonly minBirthYear?: number | undefined;
  readonly maxBirthYear?: number | undefined;
}

type AgeRange = readonly [youngest: number, oldest: number];

export const anyAge: AgeRange = [18, 60];

/** The generations to choose from, by name. Nobody of them is under age. */
export const generationsIn = (year: number): Readonly<Record<string, BirthYears>> => ({
  不限: { minBirthYear: undefined, maxBirthYear: undefined },
  '80后': { minBirthYear: 1980, maxBirthYear: 1989 },
  '85后': { minBirthYear: 1985, maxBirthYear: 1989 },
  '90后': { minBirthYear: 1990, maxBirthYear: 1999 },
  '95后': { minBirthYear: 1995, maxBirthYear: 1999 },
  '00后': { minBirthYear: 2000, maxBirthYear: Math.min(year - anyAge[0], 2009) },
});

/** Undefined for any age. */
export function agesOf({ minBirthYear, maxBirthYear }: BirthYears, year: number): AgeRange | undefined {
  if (minBirthYear === undefined || maxBirthYear === undefined) return undefined;
  const age = (birthYear: number) => Math.min(anyAge[1], Math.max(anyAge[0], year - birthYear));
  return [age(maxBirthYear), age(minBirthYear)];
}

export const birthYearsOf = ([youngest, oldest]: AgeRange, year: number): BirthYears => ({
  minBirthYear: year - oldest,
  maxBirthYear: year - youngest,
});
