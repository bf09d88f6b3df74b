/*
 * Runs TCP clients and servers on node:net and reports what happens to them as named events
 * through the function it is given. The caller knows a socket or server only by its number: it
 * chooses the number for connect and listen, while an accepted connection gets one from the
 * counter here. Both kinds of socket pass through the same wiring, so their later events look
 * alike. Data crosses in both directions as base64 text.
 */
import { connect, createServer, type Server, type Socket } from 'node:net';

type Emit = (event: string, value: object) => void;

/** The native half of the phone's sockets, over those of Node. */
export function createNativeSockets(emit: Emit) {
  const sockets = new Map<number, Socket>();
  const servers = new Map<number, Server>();
  // Raised before use, so the first accepted socket is 5001. Numbers chosen by the caller share
  // the same map and must stay clear of these.
  let next = 5000;
  const factsOf = ({ localAddress, localPort, remoteAddress, remotePort, remoteFamily }: Socket) => ({
    localAddress,
    localPort,
    remoteAddress,
    remotePort,
    remoteFamily,
  });
  const hear = (id: number, socket: Socket) => {
    sockets.set(id, socket);
    socket.on('data', (data) => emit('data', { id, data: data.toString('base64') }));
    socket.on('end', () => emit('end', { id }));
    socket.on('error', (error) => emit('error', { id, error: error.message }));
    socket.on('close', (failed) => emit('close', { id, error: failed }));
  };
  return {
    addListener() {},
    removeListeners() {},
    setNoDelay() {},
    setKeepAlive() {},
    pause: (id: number) => sockets.get(id)?.pause(),
    resume: (id: number) => sockets.get(id)?.resume(),
    listen(id: number, { port, host }: { port: number; host: string }) {
      const server = createServer((socket) => {
        next += 1;
        // Registered before the event goes out, so a listener can write to the new number at once.
        hear(next, socket);
        emit('connection', { id, info: { id: next, connection: factsOf(socket) } });
      });
      servers.set(id, server);
      server.on('error', (error) => emit('error', { id, error: error.message }));
      const connection = { localAddress: host, localPort: port, localFamily: 'IPv4' };
      server.listen(port, host, () => emit('listening', { id, connection }));
    },
    connect(id: number, host: string, port: number) {
      const socket = connect(port, host, () => emit('connect', { id, connection: factsOf(socket) }));
      hear(id, socket);
    },
    write(id: number, data: string, msgId: number) {
      const bytes = Buffer.from(data, 'base64');
      sockets.get(id)?.write(bytes, (error) => emit('written', { id, msgId, err: error?.message }));
    },
    end: (id: number) => sockets.get(id)?.end(),
    destroy: (id: number) => sockets.get(id)?.destroy(),
    close: (id: number) => servers.get(id)?.close(),
  };
}
