import { Broadcast } from '#runtime/broadcast.ts';

interface Announcement {
  /** The same words said again are another announcement. */
  readonly id: number;
  readonly text: string;
}

/** Screen readers take over what they will say as it appears. Longer, and whoever reads on would come upon it. */
const staysMs = 1000;

let count = 0;
let current: readonly Announcement[] = [];
const changes = new Broadcast();

function publish(announcements: readonly Announcement[]) {
  current = announcements;
  changes.emit();
}

/**
 * Says what changed to whoever doesn't see it, and shows nothing. Toasts are read aloud by themselves.
 *
 *     announce('没有发出：我到楼下了');
 */
export function announce(text: string) {
  const announcement = { id: ++count, text };
  publish([...current, announcement]);
  setTimeout(() => publish(current.filter((other) => other !== announcement)), staysMs);
}

/** For the view that holds them. */
export const announcements = { get: () => current, subscribe: changes.listen };
