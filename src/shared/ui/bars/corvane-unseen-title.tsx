import { useRoute } from '#runtime/navigation/index.ts';

/** Names a page that shows no title to people who don't see where they are. */
export const CorvaneUnseenTitle = ({ children }: { children: string }) => (
  <h1 id={useRoute().titleId} hidden>
    {children}
  </h1>
);
