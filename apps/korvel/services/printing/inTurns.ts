const AT_ONCE = 500;

const pause = () => new Promise<void>((resolve) => setTimeout(resolve, 0));

/** Works through thousands of rows in small helpings, so that the screen goes on answering touches. */
export async function inTurns<T>(rows: readonly T[], work: (some: readonly T[]) => void): Promise<void> {
  for (let from = 0; from < rows.length; from += AT_ONCE) {
    if (from > 0) await pause();
    work(rows.slice(from, from + AT_ONCE));
  }
}
