/*
 * Looks up the Chinese word shown for FEMALE and MALE.
 */
import { lookupTable } from '#runtime/lookup-table.ts';

export const genderTexts = lookupTable({ FEMALE: '女', MALE: '男' });
