import { onReset } from './reset';

let user: 'recognised' | 'unknown' | null = null;

onReset(() => {
  user = null;
});

export const isAvailable = async (): Promise<boolean> => user !== null;

export const authenticate = async (_reason: string, _cancelLabel?: string): Promise<boolean> =>
  user === 'recognised';

export const testBiometrics = {
  /** Null: a device without a fingerprint or face reader. */
  setUser(next: typeof user): void {
    user = next;
  },
};
