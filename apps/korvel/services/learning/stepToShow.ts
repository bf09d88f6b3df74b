/** A control as a page shows it now. */
export interface FoundControl {
  /** For a field: whether it is filled. */
  isDone?: boolean;
}

type Find = (step: number) => FoundControl | undefined;

/**
 * The step whose control is lit. A field that is filled is passed over; one that was emptied again, or is wrong, comes back, since
 * nothing after it works. Undefined: the control is not there yet.
 */
export function stepToShow(count: number, at: number, find: Find): number | undefined {
  for (let step = 0; step < at; step += 1) if (find(step)?.isDone === false) return step;
  let next = at;
  while (next < count - 1 && find(next)?.isDone) next += 1;
  return find(next) ? next : undefined;
}

/** A step may not be needed here: what follows it is there already. */
export function stepAhead(count: number, at: number, find: Find): number | undefined {
  for (let step = at + 1; step < count; step += 1) if (find(step) && !find(step)?.isDone) return step;
  return undefined;
}

/** The page was loaded anew and its form is closed, or a press came to nothing: the control that leads on is an earlier one. */
export function stepBehind(at: number, find: Find): number | undefined {
  for (let step = at - 1; step >= 0; step -= 1) if (find(step)) return step;
  return undefined;
}
