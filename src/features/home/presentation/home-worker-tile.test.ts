/*
 * Checks the line about a technician's standing, one row for each combination of rating, reviews
 * and experience.
 */
import { expect, test } from 'vitest';
import type { CustomerWorkerModel } from '#api/customer-workers-models.ts';
import { reputation } from './home-worker-tile.tsx';

test.each([
  {
    worker: { averageRating: 4.85, reviewCount: 128, yearsExperience: 6 },
    text: '4.8分 · 128条评价 · 6年经验',
  },
  { worker: { averageRating: 5, reviewCount: 0 }, text: '默认5.0分 · 平台认证' },
  { worker: { reviewCount: 0, yearsExperience: 0 }, text: '新技师 · 0年经验' },
  { worker: { averageRating: 5, reviewCount: 9 }, areReviewsEnabled: false, text: '平台认证' },
])('$text', ({ worker, areReviewsEnabled = true, text }) => {
  // The cast lets a row give only the fields that reputation reads; a row without
  // areReviewsEnabled runs with reviews on.
  expect(reputation(worker as CustomerWorkerModel, areReviewsEnabled)).toBe(text);
});
