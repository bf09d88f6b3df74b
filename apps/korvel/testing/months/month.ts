import type { KorvelSession } from '@/apps/korvel/offline/session/types';
import type { BranchScope } from '@/apps/korvel/offline/store/storeRegistry';
import type { BusinessVerticalId } from '@/apps/korvel/offline/workspace/types';
import type { Own } from './modules';
import { add, Heard, type Sums } from './tally';

/** Goods that are sold as they lie there. */
export interface Goods {
  id: string;
  name: string;
  unit: string;
  /** Centavos. */
  price: number;
  /** Sold to length: the price is that of a metre. */
  isCut?: boolean;
}

/** Something that somebody may go on with: a receipt, a bill, a bag of laundry. */
export interface Thing {
  kind: string;
}

/** Somebody does something at one of the devices. */
export interface Moment {
  own: Own;
  device: number;
  day: string;
  random(): number;
  month: Month;
}

/** The goods and acts of a trade beside those that every shop has. */
export interface Trade {
  vertical: BusinessVerticalId;
  shelf: readonly Goods[];
  /** Supplies that are made or used up: as much as there is at the start, in its unit. */
  supplies?: ReadonlyArray<Goods & { stock: number }>;
  /** Per cent on top of each bill: a service charge, or VAT. */
  onTop?: number;
  open?(moment: Moment): Promise<void>;
  /** This device has heard of all that. */
  isReady?(moment: Pick<Moment, 'own' | 'month'>): Promise<boolean>;
  acts: ReadonlyArray<(moment: Moment) => Promise<void>>;
  /** Answers what the trade's own screens say. */
  shown?(own: Own, month: Month): Promise<Sums>;
}

export const customers = [
  { id: '0b9f5d1e-4c3a-4f7e-8d21-6a5b4c3d2e11', name: 'Nena Reyes', phone: '0917 000 0001' },
  { id: '1c8e6d2f-5b4c-4a8d-9e32-7b6c5d4e3f22', name: 'Ben Lim', phone: '0917 000 0002' },
  { id: '2d7f7e3a-6c5d-4b9e-8f43-8c7d6e5f4a33', name: 'Luz Santos', phone: '0917 000 0003' },
];

export const oneOf = <T>(list: readonly T[], random: () => number): T | undefined =>
  list[Math.floor(random() * list.length)];
export const upTo = (most: number, random: () => number): number => Math.ceil(random() * most);
export const pesos = (centavos: number): number => centavos / 100;
export const centavos = (amount: number): number => Math.round(amount * 100);
/** Half a centavo goes up, also where floating numbers have it a little below: 4.1 kg at 60.75 are 249.075. */
export const costOf = (price: number, quantity: number): number =>
  Math.round(Number((price * quantity).toFixed(4)));
/** Ten-thousandths. */
export const units = (quantity: number): number => Math.round(quantity * 10_000);

/** A month as it was lived: what happened is written down here, and nowhere looked up. */
export class Month {
  readonly sums = new Heard<Sums>();
  private readonly things = new Heard<Thing>();
  readonly diary: string[] = [];
  /** The day of each device's last sale. */
  readonly lastSold = new Map<number, string>();
  readonly branch: BranchScope;
  constructor(
    readonly session: KorvelSession & BranchScope,
    readonly trade: Trade,
  ) {
    const { businessId, branchId } = session;
    this.branch = { businessId, branchId };
  }

  /** Answers what goods or dishes come to on a bill. */
  billed = (amount: number): number => amount + costOf(amount, (this.trade.onTop ?? 0) / 100);

  get place() {
    return { ...this.branch, businessVertical: this.trade.vertical };
  }

  note({ device }: Pick<Moment, 'device'>, ...sums: readonly Sums[]): void {
    const whole = add(...sums);
    this.sums.add(whole, device);
    this.diary.push(`    ${JSON.stringify(whole)}`);
  }

  known = (device: number): Sums => add(...this.sums.knownTo(device));

  /** Answers how much is there at least, whatever this device has already heard of what others took away. */
  least = (device: number, name: string): number =>
    this.sums
      .unsureTo(device)
      .reduce((sum, { [name]: amount = 0 }) => sum + Math.min(0, amount), this.known(device)[name] ?? 0);

  keep<T extends Thing>({ device }: Pick<Moment, 'device'>, thing: T): T {
    this.things.add(thing, device);
    return thing;
  }

  /** Picks a thing that this device knows as it is: two who are apart never go on with the same. */
  pick<T extends Thing>(
    { device, random }: Moment,
    kind: T['kind'],
    fits: (thing: T) => boolean = () => true,
  ) {
    const known = this.things.knownTo(device) as T[];
    return oneOf(
      known.filter((thing) => thing.kind === kind && fits(thing)),
      random,
    );
  }

  all = <T extends Thing>({ device }: Pick<Moment, 'device'>, kind: T['kind']): T[] =>
    (this.things.knownTo(device) as T[]).filter((thing) => thing.kind === kind);

  changed(thing: Thing, { device }: Pick<Moment, 'device'>): void {
    this.things.change(thing, device);
  }

  end(thing: Thing): void {
    this.things.remove(thing);
  }

  meet(devices: readonly number[]): void {
    this.sums.meet(devices);
    this.things.meet(devices);
  }
}
