import { WebSocket as WebSocketTransport } from 'socket.io-client';

/**
 * The server's end of the socket: it speaks the real protocol, without a network. Whoever shows a token of
 * `validTokens` gets in and is greeted.
 */
export class ScriptedServer {
  readonly validTokens = new Set<string>();
  /** False while there is no network. */
  reachable = true;
  /** True where a network takes everything and answers nothing. */
  hangs = false;
  /** What clients showed at each door, such as `/orders`. */
  readonly handshakes: { namespace: string; auth: Readonly<Record<string, unknown>> }[] = [];
  /** The events that clients sent, each with its namespace before it. */
  readonly received: unknown[] = [];
  readonly connections: ScriptedConnection[] = [];

  /** Takes the network's place in the options of the connection manager. */
  readonly transport = transportTo(this);

  get tokens() {
    return this.handshakes.map(({ auth }) => auth.token);
  }

  emit(namespace: string, event: string, payload?: unknown) {
    this.#latest.deliver(`42${namespace},${JSON.stringify([event, payload])}`);
  }

  /** Puts the client out of one namespace. */
  end(namespace: string) {
    this.#latest.deliver(`41${namespace},`);
  }

  loseConnection() {
    this.#latest.close();
  }

  receive(message: string, connection: ScriptedConnection) {
    const [, type, namespace = '', json = 'null'] = /^4(\d)([^,]*),(.*)$/.exec(message) ?? [];
    const content = type === '1' ? undefined : JSON.parse(json);
    if (type === '2') this.received.push([namespace, ...content]);
    if (type !== '0') return;

    this.handshakes.push({ namespace, auth: content });
    if (this.validTokens.has(content.token)) {
      connection.deliver(`40${namespace},{"sid":"${this.handshakes.length}"}`);
      const subject = namespace === '/orders' ? 'order' : 'conversation';
      this.emit(namespace, `${subject}.ready`, { serverTimeMs: Date.now() + 5000 });
    } else {
      connection.deliver(`44${namespace},{"message":"unauthorized"}`);
    }
  }

  get #latest() {
    return this.connections.at(-1) as ScriptedConnection;
  }
}

/** Answers take their time, so tests can act before one arrives. */
const latencyMs = 2;

/** As much of a browser's `WebSocket` as the transport uses. */
class ScriptedConnection {
  isOpen = true;
  onopen = () => {};
  onclose = (_event: object) => {};
  onerror = (_event: object) => {};
  onmessage = (_event: { data: string }) => {};
  readonly #server: ScriptedServer;

  constructor(server: ScriptedServer) {
    this.#server = server;
    setTimeout(() => {
      if (server.hangs) return;
      if (!server.reachable) return this.onerror({});
      this.onopen();
      // The pings stay away for so long that no test meets them.
      this.deliver('0{"sid":"1","upgrades":[],"pingInterval":1e9,"pingTimeout":1e9,"maxPayload":1e6}');
    });
  }

  deliver(message: string) {
    setTimeout(() => this.isOpen && this.onmessage({ data: message }), latencyMs);
  }

  send(message: string) {
    this.#server.receive(message, this);
  }

  close() {
    if (!this.isOpen) return;
    this.isOpen = false;
    this.onclose({});
  }
}

function transportTo(server: ScriptedServer) {
  return class extends WebSocketTransport {
    override createSocket() {
      const connection = new ScriptedConnection(server);
      server.connections.push(connection);
      return connection;
    }
  };
}
