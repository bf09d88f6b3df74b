import type { Lan, LanEvents, Neighbour, OwnPlace, Wire } from '@/platform/device/lan.types';
import { createEars } from '@/platform/device/lanLines';
import { onReset } from './reset';

export type { Lan, Neighbour, Wire } from '@/platform/device/lan.types';

interface Member {
  own: OwnPlace;
  events: LanEvents;
}

/** What a shop's Wi-Fi carries: several devices of one test breathe the same. */
export class Air {
  private readonly members = new Map<string, Member>();
  private readonly wires = new Set<{ between: readonly [string, string]; close(): void }>();
  private readonly apart = new Set<string>();
  /** Everything that was ever said, for whoever listens in. */
  readonly recorded: string[] = [];
  /** What happens to a line on its way: how often it arrives, and how late. Lines always keep their order. */
  carry: () => { times: number; delayMs: number } = () => ({ times: 1, delayMs: 0 });

  enter(member: Member): () => void {
    const { id, network } = member.own;
    this.members.set(id, member);
    for (const other of this.members.values()) if (other.own.network === network) this.show(member, other);
    return () => {
      if (this.members.get(id) !== member) return;
      this.members.delete(id);
      this.hangUp(id);
    };
  }

  private show(one: Member, other: Member) {
    if (one === other || !this.reach(one.own.id, other.own.id)) return;
    other.events.onFound(this.placeOf(one));
    one.events.onFound(this.placeOf(other));
  }

  private placeOf = ({ own: { id, seat } }: Member): Neighbour => ({ id, seat, address: id, port: 1 });

  private reach = (one: string, other: string) => !this.apart.has([one, other].sort().join());

  /** Everybody is in reach again, and no line is lost. */
  calm(): void {
    this.carry = () => ({ times: 1, delayMs: 0 });
    this.apart.clear();
    for (const one of this.members.values()) for (const other of this.members.values()) this.show(one, other);
  }

  ids(): string[] {
    return [...this.members.keys()];
  }

  hangUp(id: string): void {
    for (const wire of [...this.wires]) if (wire.between.includes(id)) wire.close();
  }

  /** Two devices at the far ends of the shop, or again in reach of each other. */
  keepApart(one: string, other: string, areApart: boolean): void {
    const pair = [one, other].sort().join();
    if (!areApart) {
      this.apart.delete(pair);
      const [a, b] = [this.members.get(one), this.members.get(other)];
      if (a && b) this.show(a, b);
      return;
    }
    this.apart.add(pair);
    for (const wire of [...this.wires]) {
      if (wire.between.includes(one) && wire.between.includes(other)) wire.close();
    }
  }

  call(from: string, to: string): Wire {
    const member = this.members.get(to);
    if (!member || !this.reach(from, to)) throw new Error('Nobody answers there.');
    const sides = [0, 1].map(() => ({ lines: createEars<string>(), ends: createEars<void>() }));
    let isOpen = true;
    const connection = {
      between: [from, to] as const,
      close: () => {
        if (!isOpen) return;
        isOpen = false;
        this.wires.delete(connection);
        for (const { ends } of sides) ends.tell();
      },
    };
    this.wires.add(connection);
    const end = (side: 0 | 1): Wire => {
      let last: Promise<unknown> = Promise.resolve();
      return {
        address: side === 0 ? to : from,
        send: (line) => {
          if (!isOpen) return;
          this.recorded.push(line);
          const { times, delayMs } = this.carry();
          const wait = () => new Promise((resolve) => setTimeout(resolve, delayMs));
          last = last.then(wait).then(() => {
            for (let time = 0; time < times && isOpen; time += 1) sides[1 - side]?.lines.tell(line);
          });
        },
        onLine: (listener) => sides[side]?.lines.listen(listener),
        onClose: (listener) => sides[side]?.ends.listen(listener),
        trust: () => undefined,
        close: connection.close,
      };
    };
    member.events.onWire(end(1));
    return end(0);
  }
}

let air: Air | undefined;
let ownId = '';

onReset(() => {
  air = undefined;
});

export const lan: Lan = {
  isAvailable: () => air !== undefined,
  async join(own, events) {
    ownId = own.id;
    return air?.enter({ own, events }) ?? (() => undefined);
  },
  async call({ id }) {
    if (!air) throw new Error('There is no network.');
    return air.call(ownId, id);
  },
};

export const testLan = {
  /** From now on the device hears whoever else is in it. */
  breathe(shared: Air): void {
    air = shared;
  },
};
