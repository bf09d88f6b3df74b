export interface Placed<T> {
  item: T;
  /** Both are parts of the day's width. */
  left: number;
  width: number;
}

/** Shares the width among items that overlap: each goes into the first lane that is free by then. */
export function besideEachOther<T extends { startTime: string; endTime: string }>(
  items: readonly T[],
): Array<Placed<T>> {
  const placed: Array<Placed<T>> = [];
  let group: Array<{ item: T; lane: number }> = [];
  let lanes: string[] = [];
  const close = () => {
    const width = 1 / lanes.length;
    placed.push(...group.map(({ item, lane }) => ({ item, left: lane * width, width })));
    group = [];
    lanes = [];
  };
  for (const item of [...items].sort((a, b) => a.startTime.localeCompare(b.startTime))) {
    if (lanes.length > 0 && lanes.every((end) => end <= item.startTime)) close();
    const free = lanes.findIndex((end) => end <= item.startTime);
    const lane = free < 0 ? lanes.length : free;
    lanes[lane] = item.endTime;
    group.push({ item, lane });
  }
  if (group.length > 0) close();
  return placed;
}
