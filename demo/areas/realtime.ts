import type { Area } from '../area.ts';
import { sessions } from './sessions.ts';

/** The socket's two namespaces. They let in whoever shows a good access token, and greet with the server's time. */
export const realtime = {
  name: 'realtime',
  open({ sockets, now, use }) {
    const { accountOfToken } = use(sessions);

    const openNamespace = (name: string, greeting: string) => {
      const namespace = sockets.of(name);
      namespace.use((socket, next) => {
        const account = accountOfToken(socket.handshake.auth.token);
        if (account) socket.join(account.id);
        next(account ? undefined : new Error('Unauthorized'));
      });
      namespace.on('connection', (socket) => {
        socket.emit(greeting, { serverTimeMs: now().getTime() });
      });
      return namespace;
    };
    const orders = openNamespace('/orders', 'order.ready');
    const conversations = openNamespace('/conversations', 'conversation.ready');

    return {
      /** Reach all devices of an account: `orders.to(accountId).emit('order.changed', change)`. */
      orders,
      conversations,
      actions: {
        /** The network is gone for a moment. */
        loseConnections: () => {
          for (const { conn } of [...orders.sockets.values(), ...conversations.sockets.values()])
            conn.close();
        },
        /** The server itself puts everybody out of the orders' namespace. */
        endOrders: () => orders.disconnectSockets(),
      },
    };
  },
} satisfies Area;
