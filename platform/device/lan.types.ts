/** A line to one other device. What is sent arrives in order, or the wire closes. */
export interface Wire {
  /** The address from which the other one speaks: all strangers of one address are one. */
  readonly address: string;
  send(line: string): void;
  onLine(listener: (line: string) => void): void;
  /** Tells the listener when the wire closes, also when it has closed before. */
  onClose(listener: () => void): void;
  /** The other one is no stranger: it may send long lines from now on. */
  trust(): void;
  close(): void;
}

export interface Neighbour {
  id: string;
  seat: string;
  address: string;
  port: number;
}

export interface OwnPlace {
  /** The name of the network: only those who name the same one find each other. */
  network: string;
  id: string;
  seat: string;
  /** Else it is enough when this device can call others. */
  mustBeCalled: boolean;
}

export interface LanEvents {
  /** Somebody calls. */
  onWire(wire: Wire): void;
  /** Told again whenever somebody is seen. */
  onFound(neighbour: Neighbour): void;
  /** The search for other devices has failed. This one may still be called by them. */
  onSearchError(message: string): void;
}

/** The network that the devices of a shop share. */
export interface Lan {
  /** False where nobody can be reached: an ordinary browser has no such line. */
  isAvailable(): boolean;
  /** Listens, announces itself and looks for others. Answers how to leave. */
  join(own: OwnPlace, events: LanEvents): Promise<() => void>;
  /** Rejects when nobody answers there. */
  call(neighbour: Neighbour): Promise<Wire>;
}
