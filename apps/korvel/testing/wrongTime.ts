/** The clocks of small shops' devices stand where they like. */
export async function atWrongTime<T>(offset: number, work: () => Promise<T>): Promise<T> {
  const RealDate = Date;
  class WrongDate extends RealDate {
    constructor(...given: [] | [number | string]) {
      super(...((given.length === 0 ? [WrongDate.now()] : given) as [number]));
    }
    static override now = () => RealDate.now() + offset;
  }
  globalThis.Date = WrongDate as DateConstructor;
  try {
    return await work();
  } finally {
    globalThis.Date = RealDate;
  }
}
