import { type Route, type RouteStack, routeStackProvider, topRoute } from '#runtime/navigation/index.ts';
import { provider } from '#runtime/providers/index.ts';
import {
  type VisibleConversationTracker,
  visibleConversationTrackerProvider,
} from './chat-message-alerts.ts';

/** Knows which chat is the top page. A chat page registers its route while it is open. */
export class VisibleConversationObserver {
  readonly #routes: RouteStack;
  readonly #tracker: VisibleConversationTracker;
  readonly #chats = new Map<Route, string>();

  constructor(routes: RouteStack, tracker: VisibleConversationTracker) {
    this.#routes = routes;
    this.#tracker = tracker;
  }

  get visibleConversationId(): string | undefined {
    return this.#chats.get(this.#routes.top);
  }

  registerChatRoute(route: Route, conversationId: string) {
    this.#chats.set(route, conversationId);
    this.sync();
  }

  unregisterChatRoute(route: Route) {
    this.#chats.delete(route);
    this.sync();
  }

  sync() {
    void this.#tracker.setCurrent(this.visibleConversationId);
  }
}

export const visibleConversationObserverProvider = provider(
  'visibleConversationObserver',
  (ref) => {
    const observer = new VisibleConversationObserver(
      ref.notifier(routeStackProvider),
      ref.read(visibleConversationTrackerProvider),
    );
    // What a page sets on the tracker itself counts for as long as that page is the top one.
    ref.listen(routeStackProvider, (layers, previous) => {
      if (previous && topRoute(layers) !== topRoute(previous)) observer.sync();
    });
    return observer;
  },
  { keep: true },
);
