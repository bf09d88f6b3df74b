import type { TransitMode } from './transitDrawings';

/**
 * Says where an element is, how large and how visible, at points of the way from 0 to 1; in between it moves
 * evenly.
 */
export interface Curve {
  at: readonly number[];
  is: readonly number[];
}

export interface Curves {
  opacity?: Curve;
  translateX?: Curve;
  translateY?: Curve;
  scale?: Curve;
}

const curve = (at: readonly number[], is: readonly number[]): Curve => ({ at, is });
const still = (value: number) => curve([0, 1], [value, value]);

type Element =
  | 'clouds'
  | 'shelf'
  | 'truck'
  | 'cargo'
  | 'beam'
  | 'smoke'
  | 'box'
  | 'openBox'
  | 'closedBox'
  | 'cart'
  | 'inTransit'
  | 'delivered';

const clouds = { translateX: curve([0, 1], [-18, 24]) };
const beam = {
  opacity: curve([0, 0.4, 0.43, 0.46, 0.49, 0.52, 0.55, 0.88, 1], [0, 0, 1, 0.08, 1, 0.08, 1, 1, 0]),
};
const smoke = {
  opacity: curve([0, 0.48, 0.58, 0.78, 1], [0, 0, 0.75, 0, 0]),
  translateX: curve([0, 0.48, 0.78, 1], [0, 0, -28, -28]),
};
const truckShift = [0, 0.25, 0.48, 0.65, 1];
const truckLight = [0, 0.05, 0.32, 0.48, 0.68, 0.78, 1];
const cargoLight = [0, 0.35, 0.36, 0.56, 0.57, 0.78, 1];
const boxWay = [0, 0.4, 0.56, 0.76, 1];
const boxLight = [0, 0.25, 0.55, 0.82, 0.94, 1];
const lid = [0, 0.28, 0.36, 0.5, 0.58, 1];
const cartLight = [0, 0.24, 0.3, 0.58, 0.72, 0.88, 1];

export const transitCurves: Readonly<Record<TransitMode, Readonly<Record<Element, Curves>>>> = {
  send: {
    clouds,
    beam,
    smoke,
    shelf: { opacity: still(0) },
    truck: {
      translateX: curve(truckShift, [-180, -180, 112, 112, 195]),
      opacity: curve(truckLight, [0, 0, 0, 1, 1, 0.4, 0]),
    },
    cargo: { opacity: curve(cargoLight, [0, 0, 0, 0, 1, 1, 0]) },
    box: {
      translateX: curve(boxWay, [0, 0, 84, 84, 84]),
      translateY: curve(boxWay, [0, 0, -12, -12, -12]),
      scale: curve(boxWay, [1, 1, 0.38, 0.38, 0.38]),
      opacity: curve(boxLight, [1, 1, 1, 0, 0, 0]),
    },
    openBox: { opacity: curve(lid, [1, 1, 0, 0, 0, 0]) },
    closedBox: { opacity: curve(lid, [0, 0, 1, 1, 1, 1]) },
    cart: {
      opacity: curve(cartLight, [0, 0, 1, 1, 0, 0, 0]),
      translateX: curve([0, 0.3, 0.42, 0.58, 0.72, 1], [-30, -30, 0, 84, 84, 84]),
    },
    inTransit: { opacity: curve([0, 0.42, 0.62, 0.84, 1], [0, 0, 0, 1, 1]) },
    delivered: { opacity: still(0) },
  },
  receive: {
    clouds,
    beam,
    smoke,
    shelf: { opacity: curve([0, 0.35, 0.48, 1], [0.65, 0.8, 1, 1]) },
    truck: {
      translateX: curve(truckShift, [-190, 105, 105, 230, 260]),
      opacity: curve(truckLight, [0, 1, 1, 1, 0.5, 0, 0]),
    },
    cargo: { opacity: curve(cargoLight, [0, 1, 1, 1, 0, 0, 0]) },
    box: {
      translateX: still(10),
      translateY: curve(boxWay, [-12, -12, 0, 0, 0]),
      scale: curve(boxWay, [0.38, 0.38, 0.38, 0.76, 0.76]),
      opacity: curve(boxLight, [0, 0, 1, 1, 0, 0]),
    },
    openBox: { opacity: curve(lid, [0, 0, 0, 0, 1, 1]) },
    closedBox: { opacity: curve(lid, [1, 1, 1, 1, 0, 0]) },
    cart: { opacity: curve(cartLight, [0, 0, 1, 1, 1, 0, 0]) },
    inTransit: { opacity: curve([0, 0.42, 0.62, 0.84, 1], [0, 1, 1, 0, 0]) },
    delivered: { opacity: curve([0, 0.82, 0.9, 1], [0, 0, 1, 1]) },
  },
};

/** The bottle, the bag and the carton, one after the other: into the box, or out of it and onto the shelf. */
export function supplyAnimation(index: number, mode: TransitMode): Curves {
  const sends = mode === 'send';
  const start = (sends ? 0.03 : 0.52) + 0.07 * index;
  const end = start + 0.2;
  const way = [0, start, end, 1];
  const side = 170 - index;
  return {
    // Things in the box leave with it.
    opacity: curve([0, start, start + 0.02, end, end + 0.03, 1], [0, 0, 1, 1, sends ? 0 : 1, sends ? 0 : 1]),
    translateY: curve(way, sends ? [-54, -54, 50, 50] : [22, 22, 79, 79]),
    translateX: curve(way, sends ? [0, 0, 0, 0] : [0, 0, side, side]),
    scale: curve(way, [0.75, 0.75, 1, 1]),
  };
}
