/*
 * Checks that a skin tone reaches each person in a joined emoji, and that faces, families and
 * flags take none.
 */
import { expect, test } from 'vitest';
import { hasSkinTones, withSkinTone } from './emoji.ts';

test.each([
  ['👋', '👋🏽'],
  ['🕵️‍♂️', '🕵🏽‍♂️'],
  ['👩‍🤝‍👨', '👩🏽‍🤝‍👨🏽'],
])('%s gets the colour of all its people: %s', (emoji, toned) => {
  expect(withSkinTone(emoji, '🏽')).toBe(toned);
});

test.each(['😀', '👨‍👩‍👧', '🇨🇳'])('%s has one colour', (emoji) => {
  expect(hasSkinTones(emoji)).toBe(false);
});
