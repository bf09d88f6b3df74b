import { createJsonStore } from '@/apps/korvel/offline/store/jsonStore';

const wrongTries = createJsonStore<number>({
  key: 'korvel.auth.wrongTries.v1',
  defaults: () => 0,
  deviceOnly: true,
  normalize: (stored) => (typeof stored === 'number' ? stored : 0),
});

const secondsAfter = (wrong: number) => (wrong < 3 ? 0 : Math.min(2 ** (wrong - 3), 30));

/**
 * Checks a password that only this device can check. Whoever guesses waits longer each time, also after a restart;
 * whoever mistypes is never locked out.
 */
export async function slowWrongTries<Answer extends boolean | null>(
  check: () => Promise<Answer>,
): Promise<Answer> {
  const wrong = await wrongTries.load().catch(() => 0);
  await new Promise((resolve) => setTimeout(resolve, secondsAfter(wrong) * 1000));
  const answer = await check();
  const left = answer === false ? wrong + 1 : 0;
  // A full device must not keep anybody out.
  if (left !== wrong) await wrongTries.save(left).catch(() => undefined);
  return answer;
}
