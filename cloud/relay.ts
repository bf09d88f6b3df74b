/*
 * Accepts WebSocket upgrades on one path and lets the query string of each socket choose its part:
 * answer a call, place one, or join a network. A joined socket gets the list of devices, and word
 * of each call made to it. The caller's socket waits under a random name, the called device opens
 * a second socket that gives this name as its answer, and from then on the two sockets are joined
 * line by line.
 */
import { randomUUID } from 'node:crypto';
import type { IncomingMessage, Server } from 'node:http';
import type { Duplex } from 'node:stream';
import { WebSocket, WebSocketServer } from 'ws';

// Stands for a shop's Wi-Fi among the browsers of one machine: who is there, and a line between any two of them. It knows
// nothing of what they say.

interface Device {
  socket: WebSocket;
  id: string;
  seat: string;
}

export const RELAY_PATH = '/relay';

export class BrowserRelay {
  private readonly networks = new Map<string, Map<string, Device>>();
  /** Callers whose call nobody has taken yet, with what they have said. */
  private readonly calls = new Map<string, { caller: WebSocket; said: string[] }>();
  private readonly server = new WebSocketServer({ noServer: true });

  /**
   * Takes in devices also while the cloud plays dead: the line to the internet is cut then, and not the
   * shop's own.
   */
  acceptFrom(server: Server, isKnownHost: (host: string | undefined) => boolean): void {
    server.on('upgrade', (request: IncomingMessage, socket: Duplex, head: Buffer) => {
      const { pathname, searchParams } = new URL(request.url ?? '/', 'http://localhost');
      // Leaves the socket untouched, so that another upgrade listener on the same server can still
      // take it.
      if (pathname !== RELAY_PATH) return;
      if (!isKnownHost(request.headers.host)) return void socket.destroy();
      this.server.handleUpgrade(request, socket, head, (opened) => {
        opened.on('error', () => opened.terminate());
        this.open(opened, Object.fromEntries(searchParams));
      });
    });
  }

  close(): void {
    for (const socket of this.server.clients) socket.terminate();
  }

  private open(
    socket: WebSocket,
    { network = '', id, seat = '', to, from = '', answer }: Record<string, string>,
  ) {
    if (answer) this.answer(socket, answer);
    else if (to) this.call(socket, from, this.networks.get(network)?.get(to));
    else if (id) this.join(network, { socket, id, seat });
    else socket.close();
  }

  private join(network: string, device: Device) {
    const devices = this.networks.get(network) ?? new Map<string, Device>();
    this.networks.set(network, devices);
    // The close event of the older socket under this id comes only after the new device has taken
    // its place in the map. That is why the close handler below compares devices before it
    // deletes: it must not remove the newcomer.
    devices.get(device.id)?.socket.close();
    devices.set(device.id, device);
    const found = JSON.stringify({ found: [...devices.values()].map(({ id, seat }) => ({ id, seat })) });
    for (const { socket } of devices.values()) socket.send(found);
    device.socket.on('close', () => {
      if (devices.get(device.id) === device) devices.delete(device.id);
      if (devices.size === 0 && this.networks.get(network) === devices) this.networks.delete(network);
    });
  }

  private call(caller: WebSocket, from: string, device: Device | undefined) {
    if (!device) return void caller.close();
    const call = randomUUID();
    const said: string[] = [];
    this.calls.set(call, { caller, said });
    caller.on('message', (line) => {
      if (this.calls.has(call)) said.push(String(line));
    });
    caller.on('close', () => this.calls.delete(call));
    device.socket.send(JSON.stringify({ call, from }));
  }

  private answer(called: WebSocket, name: string) {
    const call = this.calls.get(name);
    if (!call) return void called.close();
    // Taking the call out first stops the storing of lines and makes a second answer to the same
    // name find nothing. The stored lines then go out before the live listeners are attached, all
    // in one synchronous run, so the caller's lines keep their order.
    this.calls.delete(name);
    for (const line of call.said) called.send(line);
    for (const [one, other] of [
      [call.caller, called],
      [called, call.caller],
    ] as const) {
      one.on('message', (line) => {
        // A line arrives as a buffer, which ws would send on as a binary frame; String keeps it a
        // text frame.
        if (other.readyState === WebSocket.OPEN) other.send(String(line));
      });
      one.on('close', () => other.close());
    }
  }
}
