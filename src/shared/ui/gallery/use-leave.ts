import { useNavigator, useRoute } from '#runtime/navigation/index.ts';

/** Returns the function that goes back from this very page, if it may, and answers whether the page is gone. */
export function useLeave(): () => Promise<boolean> {
  const navigator = useNavigator();
  const route = useRoute();
  return async () => {
    if (route.isTop()) await navigator.back();
    return !route.isOpen();
  };
}
