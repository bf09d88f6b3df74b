import { orientation } from '@/platform/device/orientation';

export type OrientationPreference = 'portrait' | 'free' | 'landscape';

interface HeldRequest {
  preference: OrientationPreference;
}

const patienceMs = 1200;

const held: HeldRequest[] = [];
let revision = 0;
let applying = false;
let applied: OrientationPreference | undefined;

function wanted(): OrientationPreference {
  return held.at(-1)?.preference ?? 'free';
}

/** A device that refuses or never answers must not keep the next change waiting. */
async function settleWithin(work: Promise<unknown>): Promise<void> {
  let timer: ReturnType<typeof setTimeout> | undefined;
  await Promise.race([
    work.catch(() => undefined),
    new Promise((resolve) => {
      timer = setTimeout(resolve, patienceMs);
    }),
  ]);
  clearTimeout(timer);
}

async function applyNative(preference: OrientationPreference): Promise<void> {
  await orientation.lock(preference === 'free' ? 'default' : preference);
}

async function applyCurrentPreference(): Promise<void> {
  if (applying) return;
  applying = true;
  let seen: number;
  do {
    seen = revision;
    const preference = wanted();
    if (preference !== applied) {
      await settleWithin(applyNative(preference));
      applied = preference;
    }
  } while (seen !== revision);
  applying = false;
}

/** The one hand on the device's orientation lock: the latest request that is still held counts. */
export const orientationPreferenceService = {
  request(preference: OrientationPreference = 'free'): () => void {
    const request: HeldRequest = { preference };
    held.push(request);
    revision += 1;
    void applyCurrentPreference();
    return () => {
      const place = held.indexOf(request);
      if (place < 0) return;
      held.splice(place, 1);
      revision += 1;
      void applyCurrentPreference();
    };
  },
};
