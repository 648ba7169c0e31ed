import { kebabCase } from './color.ts';
import { colors, tokens, type } from './theme.ts';

/** The theme as a stylesheet. tokens.css holds its result, and a test keeps the two equal. */
export function tokensCss() {
  return [
    '/* Made from theme.ts: run `npx vitest run tokens-css -u` after a change there. */',
    rule(':root', [
      ...Object.entries(colors).flatMap(([name, hex]) => [
        `--color-${kebabCase(name)}: ${hex};`,
        `--rgb-${kebabCase(name)}: ${channels(hex)};`,
      ]),
      ...Object.entries(tokens).map(
        ([name, value]) => `--${kebabCase(name)}: ${typeof value === 'number' ? `${value}px` : value};`,
      ),
    ]),
    '',
    '/* A variable is worked out where it stands, so what caps the text scale needs the fonts once more. */',
    rule(
      ':root,\n[data-text-scale="capped"]',
      Object.entries(type).map(
        ([name, { size, weight, lineHeight }]) =>
          `--font-${kebabCase(name)}: ${weight} calc(${size}px * var(--text-scale)) / calc(${lineHeight} / ${size}) var(--family);`,
      ),
    ),
    '',
  ].join('\n');
}

function rule(selector: string, declarations: string[]) {
  return `${selector} {\n${declarations.map((line) => `  ${line}\n`).join('')}}`;
}

function channels(hex: string) {
  return [1, 3, 5].map((start) => Number.parseInt(hex.slice(start, start + 2), 16)).join(' ');
}
