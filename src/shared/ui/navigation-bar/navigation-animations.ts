import lottie from 'lottie-web/build/player/lottie_light.js';
import type { NavigationIcon } from './navigation-icons.ts';

const animations = import.meta.glob<object>('../../../assets/lottie/navigation/*.json', {
  eager: true,
  import: 'default',
});

/** Plays an icon's animation once; its last picture stays. Returns the function that takes it away. */
export function playNavigationAnimation(container: Element, icon: NavigationIcon): () => void {
  const animation = lottie.loadAnimation({
    container,
    renderer: 'svg',
    loop: false,
    // The player writes into what it is given.
    animationData: structuredClone(animations[`../../../assets/lottie/navigation/${icon}.json`]),
  });
  return () => animation.destroy();
}
