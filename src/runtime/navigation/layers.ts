import type { ReactNode } from 'react';
import type { Route } from './route.ts';

/**
 * What is drawn, from the bottom up: the routes of the stack, and those that have left it but can still be seen.
 * A `leaving` one moves out; a `replaced` one waits, still, until the page that enters above has covered it.
 */
export interface Layer {
  readonly route: Route;
  readonly element: ReactNode;
  readonly phase: 'entering' | 'shown' | 'leaving' | 'replaced';
}

export type Layers = readonly Layer[];

export function isOnStack(layer: Layer): boolean {
  return layer.phase === 'entering' || layer.phase === 'shown';
}

/** The route that can be touched, read aloud and gone back from. */
export function topRoute(layers: Layers): Route {
  const top = layers.filter(isOnStack).at(-1);
  if (!top) throw new Error('The first route never leaves the stack');
  return top.route;
}

function pagesAbove(layers: Layers, layer: Layer): Layers {
  return layers.slice(layers.indexOf(layer) + 1).filter((above) => above.route.kind === 'page');
}

/** Whether a page that has come to rest hides this layer completely. */
export function isCovered(layers: Layers, layer: Layer): boolean {
  return pagesAbove(layers, layer).some((page) => page.phase === 'shown');
}

/** Whether a page lies above this layer or is on its way there, so that this layer gives way to it. */
export function isBeneathPage(layers: Layers, layer: Layer): boolean {
  return pagesAbove(layers, layer).some(isOnStack);
}

/** What the app opens by itself stays above all that people open. */
export function withOpened(layers: Layers, route: Route, element: ReactNode): Layers {
  const opened: Layers = [...layers, { route, element, phase: 'entering' }];
  const isByItself = (layer: Layer) => layer.route.options.byItself === true;
  return [...opened.filter((layer) => !isByItself(layer)), ...opened.filter(isByItself)];
}

export function withEntered(layers: Layers, route: Route): Layers {
  return withoutUnseen(
    layers.map((layer) => (layer.route === route && isOnStack(layer) ? { ...layer, phase: 'shown' } : layer)),
  );
}

export function withClosed(layers: Layers, route: Route): Layers {
  return withoutUnseen(
    layers.map((layer) => {
      if (layer.route !== route || !isOnStack(layer)) return layer;
      const beingCovered = pagesAbove(layers, layer).some((page) => page.phase === 'entering');
      return { ...layer, phase: beingCovered ? 'replaced' : 'leaving' };
    }),
  );
}

export function withoutLeft(layers: Layers, route: Route): Layers {
  return layers.filter((layer) => layer.route !== route || isOnStack(layer));
}

/** Drops the closed layers that no one sees any more, so that only the upmost page of many moves out. */
function withoutUnseen(layers: Layers): Layers {
  return layers.filter((layer) => {
    const above = pagesAbove(layers, layer);
    if (layer.phase === 'leaving') return above.every((page) => page.phase === 'entering');
    if (layer.phase === 'replaced') return above.some((page) => page.phase === 'entering');
    return true;
  });
}
