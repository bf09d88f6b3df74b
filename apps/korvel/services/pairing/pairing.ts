import { getOrCreateDeviceId } from '@/apps/korvel/offline/devices/deviceId';
import { forgetPairingKeys, pairingKeyOf } from '@/apps/korvel/offline/devices/pairingKeys';
import { takePosUnit } from '@/apps/korvel/offline/devices/posUnit';
import { takeTillKey } from '@/apps/korvel/offline/devices/tillKeys';
import { posUnitService } from '@/apps/korvel/services/devices/posUnitService';
import { UserActionError } from '@/apps/korvel/services/support/userFacingErrors';
import { openCloud } from '@/platform/cloud/openCloud';
import { deviceName } from '@/platform/device/deviceName';
import { withinTime } from '@/platform/values/withinTime';

// The pairings of both kinds have this in common: a device that shows a code, one that opens it, and the
// cloud between them.

/** "pending", "scanned", "approved", "claimed", "rejected", "expired", or a word that this version does not know. */
export type PairingStatus = string;

/** The answer that the owner's device gets. */
export interface SourceState {
  status: PairingStatus;
  targetDeviceName?: string;
  /** The new device shows it too: so the owner knows that it is the one in their hand. */
  number?: number;
  expiresAt?: string;
}

export interface OfferedCashier {
  id: string;
  fullName: string;
  pinSalt: string;
}

/** The answer that the new device gets. */
export interface TargetState {
  status: PairingStatus;
  purpose: string;
  number?: number;
  businessName?: string;
  branchName?: string;
  /** Once the owner has approved this device. */
  cashiers?: OfferedCashier[];
}

/** The place that the cloud grants a device which was approved. */
export interface PairingGrant {
  seat_type: string;
  user_id?: string;
  email?: string;
  full_name?: string;
  business_id: string;
  branch_id: string;
  business_vertical?: string;
  business_name?: string;
  branch_name?: string;
  pos_unit_id?: string;
  pos_unit_name?: string;
  role?: string;
  cashier_id?: string;
  cashier_account_id?: string;
}

export const tidyToken = (token: string): string => token.trim().toLowerCase();

/** The first that stands in what the cloud said. */
export type Sentences = ReadonlyArray<readonly [pattern: RegExp, sentence: string]>;

export const sentenceFor = (said: string, sentences: Sentences): string =>
  sentences.find(([pattern]) => pattern.test(said))?.[1] ?? said.replaceAll('_', ' ');

export interface PairingLine {
  functionName: string;
  offline: string;
  tooLate: string;
  sentences: Sentences;
}

/** The calls of one kind of pairing. Each failure has a sentence for people. */
export function pairingLine({ functionName, offline, tooLate, sentences }: PairingLine) {
  async function call<Answer>(body: object, ms = 15_000): Promise<Answer> {
    const cloud = await openCloud().catch(() => null);
    if (!cloud) throw new UserActionError(offline);
    const { data, error } = await withinTime(cloud.functions.invoke(functionName, { body }), ms, tooLate);
    const answer = error?.context instanceof Response ? await error.context.json().catch(() => null) : data;
    if (error && !answer?.error) throw new UserActionError(offline);
    if (answer?.error) throw new UserActionError(sentenceFor(String(answer.error), sentences));
    return answer;
  }
  const asTarget = async <Answer>(action: string, token: string, more: object = {}): Promise<Answer> => {
    const [deviceId, key] = await Promise.all([getOrCreateDeviceId(), pairingKeyOf(tidyToken(token))]);
    const own = { deviceId, deviceName: deviceName(), ...key };
    return call<Answer>({ action, pairingToken: tidyToken(token), ...own, ...more }, 30_000);
  };
  return {
    call,
    register: (token: string) => asTarget<TargetState>('register', token),
    targetStatus: (token: string) => asTarget<TargetState>('target_status', token),
    /** The device is one of the branch from now on, with a key of its own. */
    async claim(token: string, proof: object = {}) {
      const granted = await asTarget<{ pairing?: PairingGrant; hashedToken?: string }>('claim', token, proof);
      const { pairing } = granted;
      if (!pairing) throw new UserActionError('The secure pairing response was incomplete.');
      const { tillId: id, secret } = await pairingKeyOf(tidyToken(token));
      const { business_id: businessId, branch_id: branchId } = pairing;
      await takeTillKey({ businessId, branchId }, { id, secret, businessId });
      await takePosUnit(branchId, pairing.pos_unit_id);
      const { pos_unit_id: unitId, pos_unit_name: name } = pairing;
      // The first bill of the device bears this name.
      if (unitId && name) await posUnitService.learn({ id: unitId, businessId, branchId, name });
      return { ...granted, pairing };
    },
  };
}

/** The device works as what it was connected for: its code has done its work. */
export const endPairing = (): Promise<unknown> => forgetPairingKeys().catch(() => undefined);

/** "4:07" */
export function timeLeft(expiresAt: string | undefined, now: number): string {
  if (!expiresAt) return '';
  const seconds = Math.max(0, Math.ceil((Date.parse(expiresAt) - now) / 1000));
  return `${Math.floor(seconds / 60)}:${String(seconds % 60).padStart(2, '0')}`;
}
