import { ClientFeatureSettingsChange } from '#api/client-feature-settings-models.ts';
import { ConversationEventModel } from '#api/conversations-models.ts';
import { isJsonObject } from '#api/json/index.ts';
import { Broadcast } from '#runtime/broadcast.ts';
import { HeldLease } from './held-lease.ts';
import type { RealtimeConnectionManager } from './realtime-connection-manager.ts';
import { realtimeLog } from './realtime-log.ts';

const log = realtimeLog('corvane.realtime');

/** Hears what happens in the chats of the signed-in account, and two matters of the account as a whole. */
export class ConversationsRealtimeClient {
  readonly events = new Broadcast<ConversationEventModel>();
  /** Each time the connection is ready: what happened before has to be asked for. */
  readonly connections = new Broadcast();
  /** The state of the technician's application may have changed. */
  readonly onboardingChanges = new Broadcast();
  /** The switches of the client features may have changed. */
  readonly configurationChanges = new Broadcast<ClientFeatureSettingsChange>();
  readonly #held: HeldLease;

  constructor(manager: Pick<RealtimeConnectionManager, 'acquire'>) {
    this.#held = new HeldLease(manager, '/conversations', (lease) => {
      lease.on('conversation.ready', () => {
        // Both may have changed unheard while there was no connection. An empty notice concerns every client.
        this.configurationChanges.emit({});
        this.onboardingChanges.emit();
      });
      lease.on('worker.onboarding.changed', () => this.onboardingChanges.emit());
      lease.on('platform.settings.changed', (payload) => this.#receiveSettingsChange(payload));
      lease.on('conversation.event', (payload) => this.#receiveEvent(payload));
      lease.on('conversation.error', () =>
        log.info('Socket.IO conversation namespace rejected authentication'),
      );
      lease.onConnect(() => {
        this.connections.emit();
        log.info('Socket.IO conversation namespace connected');
      });
      lease.onConnectError((error) => log.warn(`Socket.IO connection failed: ${error}`));
      lease.onDisconnect((reason) => log.info(`Socket.IO conversation namespace disconnected: ${reason}`));
    });
  }

  /** `force` repeats `connections` and the notices after it for this client when the connection is up already. */
  connect(force = false) {
    this.#held.connect(force);
  }

  disconnect() {
    this.#held.disconnect();
  }

  #receiveSettingsChange(payload: unknown) {
    if (isJsonObject(payload) && payload.scope === 'CLIENT_FEATURES') {
      this.configurationChanges.emit(ClientFeatureSettingsChange.fromJson(payload));
    }
  }

  #receiveEvent(payload: unknown) {
    let event: ConversationEventModel;
    try {
      event = ConversationEventModel.fromJson(payload);
    } catch {
      // One unreadable event must not end the others.
      return;
    }
    this.events.emit(event);
  }
}
