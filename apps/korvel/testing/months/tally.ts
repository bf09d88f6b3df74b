/**
 * The sums that have to come out, each by its name, in whole numbers: centavos, ten-thousandths of a unit, or
 * how many.
 */
export type Sums = Readonly<Record<string, number>>;

export const add = (...all: readonly Sums[]): Sums => {
  const sums: Record<string, number> = {};
  for (const each of all) {
    for (const [name, amount] of Object.entries(each)) sums[name] = (sums[name] ?? 0) + amount;
  }
  return Object.fromEntries(Object.entries(sums).filter(([, amount]) => amount !== 0));
};

export const less = (sums: Sums): Sums =>
  Object.fromEntries(Object.entries(sums).map(([name, amount]) => [name, -amount]));

export const scaled = (sums: Sums, share: number): Sums =>
  Object.fromEntries(Object.entries(sums).map(([name, amount]) => [name, Math.round(amount * share)]));

/** Keeps what each device knows for sure: it did it itself, or has been in touch since with one that knew. */
export class Heard<T> {
  private all: Array<{ what: T; by: Set<number> }> = [];

  add(what: T, by: number): void {
    this.all.push({ what, by: new Set([by]) });
  }

  knownTo = (device: number): T[] => this.all.flatMap(({ what, by }) => (by.has(device) ? what : []));

  /** Answers what a device may have heard of as well: whoever is in touch tells the others at any time. */
  unsureTo = (device: number): T[] => this.all.flatMap(({ what, by }) => (by.has(device) ? [] : what));

  /** Notes that a thing was changed, of which no other device has heard. */
  change(what: T, by: number): void {
    for (const each of this.all) if (each.what === what) each.by = new Set([by]);
  }

  remove(what: T): void {
    this.all = this.all.filter((each) => each.what !== what);
  }

  meet(devices: readonly number[]): void {
    for (const { by } of this.all) {
      if (devices.some((device) => by.has(device))) for (const device of devices) by.add(device);
    }
  }
}
