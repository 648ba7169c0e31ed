import type { Area } from '../area.ts';

/** The socket's two namespaces, which greet every client with the server's time. */
export const realtime: Area = {
  name: 'realtime',
  open({ sockets, now }) {
    for (const subject of ['order', 'conversation']) {
      sockets.of(`/${subject}s`).on('connection', (socket) => {
        socket.emit(`${subject}.ready`, { serverTimeMs: now().getTime() });
      });
    }
    return {};
  },
};
