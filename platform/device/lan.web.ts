/*
 * Gives browser pages the same lan through a WebSocket relay on their own machine. join keeps one
 * socket on which the relay tells of found devices and of calls, and each call is answered on a
 * new socket of its own. join must come before call, because call sends the id that join has kept.
 */
import { buildSettings } from '@/platform/cloud/buildSettings';
import type { Lan, Wire } from './lan.types';
import { createEars } from './lanLines';

export type { Lan, Neighbour, Wire } from './lan.types';

/** Browsers have no line to each other. Those on one machine with a cloud of its own speak through that machine. */
const server = () => {
  const { supabaseUrl } = buildSettings;
  const isOnThisMachine = /^http:\/\/(localhost|127\.0\.0\.1)(:|$)/.test(supabaseUrl ?? '');
  // Only the first http is replaced, so the host and port stay as they are.
  return isOnThisMachine ? supabaseUrl?.replace('http', 'ws') : undefined;
};

const open = (query: Record<string, string>) =>
  new WebSocket(`${server()}/relay?${new URLSearchParams(query)}`);

function wireOf(socket: WebSocket, address: string): Wire {
  const lines = createEars<string>();
  const ends = createEars<void>();
  socket.addEventListener('message', ({ data }) => lines.tell(String(data)));
  socket.addEventListener('close', () => ends.tell());
  return {
    address,
    send(line) {
      if (socket.readyState === WebSocket.OPEN) socket.send(line);
    },
    onLine: lines.listen,
    onClose: ends.listen,
    // Each message is one line already and no line reader stands in between, so there is no limit
    // to lift.
    trust: () => undefined,
    close: () => socket.close(),
  };
}

const opened = (socket: WebSocket) =>
  new Promise<void>((resolve, reject) => {
    socket.addEventListener('open', () => resolve());
    // A close after the opening also comes here, to no effect, since the promise is settled by
    // then.
    socket.addEventListener('close', () => reject(new Error('Nobody answers there.')));
  });

const AGAIN_MS = 3000;
let ownId = '';

export const lan: Lan = {
  // A page that came over plain http from another machine can seal nothing.
  isAvailable: () => server() !== undefined && globalThis.crypto?.subtle !== undefined,

  async join(own, { onWire, onFound }) {
    ownId = own.id;
    let socket: WebSocket | undefined;
    let timer: ReturnType<typeof setTimeout> | undefined;
    const connect = () => {
      socket = open({ network: own.network, id: own.id, seat: own.seat });
      socket.onmessage = ({ data }) => {
        const told: { found?: Array<{ id: string; seat: string }>; call?: string; from?: string } =
          JSON.parse(data);
        for (const { id, seat } of told.found ?? []) {
          // The address carries the network's name and the port is 0, because call reads only id
          // and address and sends the address on as the network.
          if (id !== own.id) onFound({ id, seat, address: own.network, port: 0 });
        }
        if (told.call) onWire(wireOf(open({ answer: told.call }), told.from ?? ''));
      };
      socket.onclose = () => {
        // Tries again after 3 seconds, also when the opening itself failed, since that ends in a
        // close event too.
        timer = setTimeout(connect, AGAIN_MS);
      };
    };
    connect();
    return () => {
      clearTimeout(timer);
      if (!socket) return;
      // Taken off first, or closing would start the timer and the page would rejoin after it has
      // left.
      socket.onclose = null;
      socket.close();
    };
  },

  async call({ id, address: network }) {
    const socket = open({ network, to: id, from: ownId });
    // Made before the wait, so that what arrives right after the opening is kept by the ears.
    const wire = wireOf(socket, id);
    await opened(socket);
    return wire;
  },
};
