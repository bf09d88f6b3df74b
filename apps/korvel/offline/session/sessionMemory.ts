let generation = 0;

/**
 * The next question who works here, and where, is answered by the stores. Whatever writes one of them calls this, so
 * that nobody who signs in, moves or signs out has to think of it.
 */
export function clearKorvelSessionMemory(): void {
  generation += 1;
}

/** An answer counts only as long as this is what it was when the question was asked. */
export const sessionGeneration = (): number => generation;
