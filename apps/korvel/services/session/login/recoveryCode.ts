import { pinStore } from '@/apps/korvel/services/pins/pinStore';
import { randomBytes } from '@/platform/values/crypto';

// Whoever has forgotten the Owner PIN shows by their password that they are the owner. Owners without an e-mail have none, nor has anybody
// who logs in with Google: they are given a code to write down when they choose the PIN.

const keyOf = (businessId: string) => `korvel.recoveryCode.v1:${businessId}`;

const tidy = (typed: string) => typed.replace(/\s/g, '');

/** PINs are shorter: one field can take both. */
export const isRecoveryCode = (typed: string): boolean => /^\d{8}$/.test(tidy(typed));

export function newRecoveryCode(): string {
  const digits = Array.from(randomBytes(8), (byte) => byte % 10).join('');
  return `${digits.slice(0, 4)} ${digits.slice(4)}`;
}

/** The one that was written down before opens nothing any more. */
export const keepRecoveryCode = (businessId: string, code: string): Promise<void> =>
  pinStore.write(keyOf(businessId), tidy(code));

/** True also when the device cannot tell just now: a new one would make the one at home useless. */
export const hasRecoveryCode = (businessId: string): Promise<boolean> =>
  pinStore.read(keyOf(businessId)).then(
    (kept) => kept !== null,
    () => true,
  );

export const isRightRecoveryCode = async (businessId: string, typed: string): Promise<boolean> =>
  isRecoveryCode(typed) && (await pinStore.check(keyOf(businessId), tidy(typed))).authorized;
