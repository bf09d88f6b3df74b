/** `Date`, as on a device whose clock stands that far beside this one's. */
export function movedDate(offsetOf: () => number, RealDate = Date): DateConstructor {
  class MovedDate extends RealDate {
    constructor(...given: [] | [number | string]) {
      super(...((given.length === 0 ? [MovedDate.now()] : given) as [number]));
    }
    static override now = () => RealDate.now() + offsetOf();
    /** A date that was made before the clock was moved is a date as well. */
    static override [Symbol.hasInstance](value: unknown): boolean {
      return Object.prototype.toString.call(value) === '[object Date]';
    }
  }
  return MovedDate as DateConstructor;
}
