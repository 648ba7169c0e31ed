import { type ReactNode, useLayoutEffect, useState } from 'react';
import { Route, type RouteOwner } from './route.ts';
import { IsTopContext, RouteContext, useBackGuard, useIsTop, useRoute } from './route-context.ts';

/**
 * Makes a page of what lies on another route without being pushed, such as a tab: whoever has turned to another one isn't
 * there any more.
 */
export function InnerRoute({ isInView = true, children }: { isInView?: boolean; children: ReactNode }) {
  const outer = useRoute();
  const isTop = useIsTop() && isInView;
  const [{ route, place }] = useState(() => placeOn(outer));
  useBackGuard(() => !isInView || route.mayLeave());
  useLayoutEffect(() => {
    Object.assign(place, { isOpen: true, isInView });
    return () => {
      place.isOpen = false;
    };
  }, [place, isInView]);
  return (
    <RouteContext value={route}>
      <IsTopContext value={isTop}>{children}</IsTopContext>
    </RouteContext>
  );
}

function placeOn(outer: Route) {
  const place = { isOpen: true, isInView: true };
  const owner: RouteOwner = {
    // What it has asked is answered also when another role's tabs have taken its place, by a notification for that role.
    push: (_, element, options) => outer.push(element, options),
    back: () => outer.back(),
    // What wasn't pushed goes by itself.
    remove: () => false,
    isOpen: () => place.isOpen && outer.isOpen(),
    isCurrent: () => place.isOpen && place.isInView && outer.isCurrent(),
    isFirst: () => outer.isFirst(),
  };
  return { place, route: new Route(owner, outer.id, outer.options) };
}
