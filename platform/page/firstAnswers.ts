const asked: Promise<unknown>[] = [];

/**
 * Lets the first screen wait for what it shows or who may see it: drawn before the answer, it would soon be
 * drawn anew.
 */
export function drawAfter(answer: Promise<unknown>): void {
  asked.push(answer);
}

/** Waits for all of them, or for those that come within `ms`. */
export async function firstAnswers(ms: number): Promise<void> {
  let impatience: ReturnType<typeof setTimeout> | undefined;
  const patience = new Promise((resolve) => {
    impatience = setTimeout(resolve, ms);
  });
  await Promise.race([Promise.allSettled(asked), patience]);
  clearTimeout(impatience);
}
