/** What every picture of the demo is drawn with. */

export const ink = '#1f1f1f';
export const yellow = '#ffe60f';
export const cream = '#fff6c7';
export const sand = '#f6efe4';
export const accent = '#f85f33';
export const white = '#ffffff';
export const skin = '#ffdcc2';

export const stroke = 3;

export type Point = readonly [x: number, y: number];

export function path(d: string, fill = 'none', more = ''): string {
  return `<path d="${d}" fill="${fill}" ${more}/>`;
}

/** A shape of colour alone. */
export function patch(d: string, fill: string, opacity = 1): string {
  return path(d, fill, `stroke="none" fill-opacity="${opacity}"`);
}

export function line(d: string, width = stroke, colour = ink): string {
  return path(d, 'none', `stroke="${colour}" stroke-width="${width}"`);
}

export function disc([x, y]: Point, radius: number, fill: string, outlined = true): string {
  return `<circle cx="${x}" cy="${y}" r="${radius}" fill="${fill}" ${outlined ? '' : 'stroke="none"'}/>`;
}

export function place([x, y]: Point, drawing: string, scale = 1, turn = 0): string {
  return `<g transform="translate(${x} ${y}) rotate(${turn}) scale(${scale})">${drawing}</g>`;
}

export function mirrored(drawing: string): string {
  return `<g transform="scale(-1 1)">${drawing}</g>`;
}

/** Arms and fingers: thick lines that share one outline where they meet. */
export function limbs(fill: string, ...parts: readonly (readonly [d: string, width: number])[]): string {
  const lines = (colour: string, thinner: number) =>
    parts.map(([d, width]) => line(d, width - thinner, colour)).join('');
  return lines(ink, 0) + lines(fill, 2 * stroke);
}

export function sparkle(at: Point, size: number, fill: string): string {
  return place(
    at,
    patch('M0-7C.9-1.8 1.8-.9 7 0 1.8.9.9 1.8 0 7-.9 1.8-1.8.9-7 0-1.8-.9-.9-1.8 0-7Z', fill),
    size,
  );
}

export function softShadow([x, y]: Point, width: number): string {
  return `<ellipse cx="${x}" cy="${y}" rx="${width}" ry="${width / 10}" fill="${ink}" fill-opacity=".09" stroke="none"/>`;
}

export function picture(width: number, height: number, drawing: string): string {
  return `<svg xmlns="http://www.w3.org/2000/svg" width="${width}" height="${height}" viewBox="0 0 ${width} ${height}" fill="none" stroke="${ink}" stroke-width="${stroke}" stroke-linecap="round" stroke-linejoin="round">${drawing}</svg>`;
}
