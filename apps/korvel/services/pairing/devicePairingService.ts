import { beginSitting } from '@/apps/korvel/offline/devices/sittings';
import { isKorvelRole, ownsBusiness } from '@/apps/korvel/offline/session/roles';
import type { KorvelSession } from '@/apps/korvel/offline/session/types';
import { lastPinSalt, learnPinHash } from '@/apps/korvel/offline/settings/sharedPinRecords';
import { isCloudUuid } from '@/apps/korvel/offline/sync/cloudScope';
import type { DeviceMode } from '@/apps/korvel/offline/workspace/types';
import { DEVICE_SEAT_TYPES, type DeviceSeatType } from '@/apps/korvel/services/devices/seatTypes';
import { orderTakerName } from '@/apps/korvel/services/devices/sourceDeviceLabel';
import { connectTill } from '@/apps/korvel/services/devices/tillConnection';
import { normalizeBusinessVertical } from '@/apps/korvel/services/editions/businessVerticals';
import { provePin } from '@/apps/korvel/services/pins/quickPin';
import { rememberTypedPin } from '@/apps/korvel/services/pins/sharedPin';
import { cashierSwitchService } from '@/apps/korvel/services/pos/cashierSwitchService';
import { isOwnerHere } from '@/apps/korvel/services/session/rights/isOwnerHere';
import { signInTill } from '@/apps/korvel/services/session/till/tillSignIn';
import { enterWorkplace } from '@/apps/korvel/services/session/workplace';
import { UserActionError } from '@/apps/korvel/services/support/userFacingErrors';
import { getDevicePairingOrigin } from '@/apps/korvel/services/updates/addresses';
import { isSeatDeviceMode, setDeviceMode } from '@/apps/korvel/services/workspace/deviceMode';
import { refreshProfile } from '@/apps/korvel/services/workspace/profileCloudCopy';
import { openCloud } from '@/platform/cloud/openCloud';
import { randomBytes } from '@/platform/values/crypto';
import { firstNameOf } from '@/platform/values/peopleNames';
import { withinTime } from '@/platform/values/withinTime';
import {
  endPairing,
  type PairingGrant,
  pairingLine,
  type Sentences,
  type SourceState,
  sentenceFor,
  type TargetState,
  tidyToken,
} from './pairing';

export interface SeatReadiness {
  seatId: string;
  checkedAt: string;
}

export interface DevicePairingQr {
  pairingToken: string;
  seatType: DeviceSeatType;
  posUnitId?: string;
  expiresAt: string;
  /** The link that stands in the code. */
  qrValue: string;
}

export interface DevicePairingInspection {
  seatType: DeviceSeatType;
  expiresAt: string;
}

export const NO_CASHIER =
  "Add an active cashier in Roles and enable that cashier's 4–6 digit quick PIN before creating this QR.";
const TOO_LATE = 'The pairing service took too long to respond. Check the connection and tap Retry.';
const OFFLINE = 'Connect to the internet to pair this device.';

const sentences: Sentences = [
  [/transfer_pin_invalid/i, 'That owner transfer PIN is incorrect.'],
  [
    /pairing_invalid_expired_or_locked/i,
    'This pairing QR expired, was already used, or was locked. Ask the owner to create a new one.',
  ],
  [/active_cashier_with_quick_pin_required/i, NO_CASHIER],
  [/cashier_selection_required/i, 'Choose the cashier who will use this device.'],
  [/cashier_pin_invalid/i, 'That cashier quick PIN is incorrect.'],
  [/cashier_pin_locked/i, 'Too many wrong PINs. Try again later.'],
  [
    /owner_sign_in_required|not_authenticated/i,
    'Sign in with the same owner account on this device, then try again.',
  ],
  [
    /pairing_registered_to_another_device/i,
    'This QR is already waiting for a different phone. Create a new QR.',
  ],
  [/owner_approval_required/i, 'Waiting for the owner to approve this phone.'],
  [/pairing_rejected/i, 'The owner rejected this device connection. Ask them to create a new QR.'],
  [
    /invalid[ _]seat[ _]type/i,
    'This device role is not available on the server yet. Refresh the app after the branch update finishes, then try again.',
  ],
  [
    /food_service_device_requires_pondro_or_quimba/i,
    'This kitchen or order-taker QR must come from a Pondro or Quimba branch. If this is already a food-service branch, refresh the main POS workspace before creating a new QR.',
  ],
];

const line = pairingLine({
  functionName: 'korvel-pos-device-pairing',
  offline: OFFLINE,
  tooLate: TOO_LATE,
  sentences,
});

const FOOD: ReadonlySet<string> = new Set(['cafe', 'resto', 'restaurant']);

/** Seats that only a kitchen gives work to. */
export const FOOD_SEATS: readonly DeviceSeatType[] = [
  'order_taker',
  'kitchen_display',
  'customer_queue_display',
];
export const sellsFood = ({ businessVertical }: Pick<KorvelSession, 'businessVertical'>): boolean =>
  businessVertical !== undefined && FOOD.has(businessVertical);

async function callProcedure<Answer>(name: string, given: object, offline: string): Promise<Answer> {
  const cloud = await openCloud().catch(() => null);
  if (!cloud) throw new UserActionError(offline);
  const { data, error, status } = await withinTime(cloud.rpc(name, given), 15_000, TOO_LATE);
  if (error) throw new UserActionError(status ? sentenceFor(error.message, sentences) : offline);
  return data as Answer;
}

async function verifySeat(
  session: KorvelSession,
  { procedure, notOwner, offline, empty }: Record<'procedure' | 'notOwner' | 'offline' | 'empty', string>,
): Promise<SeatReadiness> {
  if (!ownsBusiness(session.role)) throw new UserActionError(notOwner);
  const { businessId, branchId } = session;
  const scope = { p_business_id: businessId, p_branch_id: branchId };
  const seatId = await callProcedure<string | null>(procedure, scope, offline);
  if (!seatId) throw new UserActionError(empty);
  return { seatId: String(seatId), checkedAt: new Date().toISOString() };
}

/** Six digits that stand in the code beside its token. */
const drawProof = (): string =>
  String(100_000 + (randomBytes(4).reduce((sum, byte) => sum * 256 + byte, 0) % 900_000));

const modeOf = (seat: string): DeviceMode =>
  seat === 'order_taker' ||
  seat === 'kitchen_display' ||
  seat === 'customer_queue_display' ||
  seat === 'rider'
    ? seat
    : 'auto';

function sessionOf(pairing: PairingGrant): KorvelSession {
  const account = pairing.cashier_account_id;
  return {
    userId: pairing.user_id ?? (isCloudUuid(account) ? account : undefined) ?? pairing.cashier_id ?? '',
    email: pairing.email,
    firstName: firstNameOf(pairing.full_name),
    businessId: pairing.business_id,
    branchId: pairing.branch_id,
    role: isKorvelRole(pairing.role) ? pairing.role : 'cashier',
    businessVertical: pairing.business_vertical
      ? normalizeBusinessVertical(pairing.business_vertical)
      : undefined,
    businessName: pairing.business_name,
    branchName: pairing.branch_name,
  };
}

export interface ChosenCashier {
  id: string;
  pin: string;
  pinSalt: string;
}

export const devicePairingService = {
  verifyKitchenDisplayReadiness: (session: KorvelSession): Promise<SeatReadiness> =>
    verifySeat(session, {
      procedure: 'korvel_ensure_free_kitchen_seat',
      notOwner: 'Only the owner can test a kitchen connection.',
      offline: 'Connect the main POS to the internet before testing kitchen pairing.',
      empty: 'Kitchen seat check did not return a branch seat.',
    }),

  verifyCustomerQueueDisplayReadiness: (session: KorvelSession): Promise<SeatReadiness> =>
    verifySeat(session, {
      procedure: 'korvel_ensure_free_customer_queue_display_seat',
      notOwner: 'Only the owner can test a customer queue display.',
      offline: 'Connect the main POS to the internet before testing display pairing.',
      empty: 'Customer queue display check did not return a branch seat.',
    }),

  async create(
    session: KorvelSession,
    seatType: DeviceSeatType,
    posUnitId?: string,
  ): Promise<DevicePairingQr> {
    if (!isOwnerHere(session.role)) throw new UserActionError('Only the owner can connect a device.');
    if (FOOD_SEATS.includes(seatType) && !sellsFood(session)) {
      throw new UserActionError(
        'Kitchen and added order-taking devices are available only for Pondro and Quimba branches.',
      );
    }
    const { businessId, branchId, businessVertical } = session;
    const cashiers = seatType === 'cashier_pos' ? await cashierSwitchService.list(businessId, branchId) : [];
    if (seatType === 'cashier_pos' && cashiers.length === 0) throw new UserActionError(NO_CASHIER);
    // The devices of a branch speak to each other: the new one is to find this one.
    await connectTill(session).catch(() => undefined);
    const proof = drawProof();
    const made = await callProcedure<{
      pairing_token?: string;
      expires_at?: string;
      pos_unit_id?: string | null;
    } | null>(
      'ortano_create_pos_device_pairing',
      {
        p_business_id: businessId,
        p_branch_id: branchId,
        p_seat_type: seatType,
        p_transfer_pin: proof,
        p_pos_unit_id: posUnitId ?? null,
        // The cloud knows their names, and by what their PINs are recognised.
        p_cashiers: cashiers.map(({ id }) => ({ id })),
      },
      'Connect to the internet to create a device pairing QR.',
    );
    if (!made?.pairing_token || !made.expires_at) {
      throw new UserActionError('The pairing service returned an incomplete QR.');
    }
    const query = `pair=${encodeURIComponent(made.pairing_token)}&seat=${seatType}&proof=${proof}`;
    // The order takers' app has links of its own, which open any other build of the app as well.
    const web = seatType === 'order_taker' ? null : getDevicePairingOrigin(businessVertical);
    const origin = web ? `${web}/korvel` : 'quimbex://korvel';
    return {
      pairingToken: made.pairing_token,
      seatType,
      posUnitId: made.pos_unit_id ?? posUnitId,
      expiresAt: made.expires_at,
      qrValue: `${origin}/device-connect?${query}`,
    };
  },

  async inspect(token: string): Promise<DevicePairingInspection> {
    if (!token.trim()) throw new UserActionError('This pairing link is incomplete.');
    const found = await callProcedure<{ seat_type?: string; expires_at?: string } | null>(
      'ortano_inspect_pos_device_pairing',
      { p_pairing_token: tidyToken(token) },
      'Connect to the internet to open this pairing QR.',
    );
    const seatType = DEVICE_SEAT_TYPES.find((seat) => seat === found?.seat_type);
    if (!seatType || !found?.expires_at) throw new UserActionError('This pairing QR is incomplete.');
    return { seatType, expiresAt: found.expires_at };
  },

  registerTarget: (token: string): Promise<TargetState> => line.register(token),
  targetStatus: (token: string): Promise<TargetState> => line.targetStatus(token),

  sourceStatus: (pairingToken: string): Promise<SourceState> =>
    line.call({ action: 'source_status', pairingToken }),
  approve: (pairingToken: string): Promise<SourceState> => line.call({ action: 'approve', pairingToken }),
  reject: (pairingToken: string): Promise<SourceState> => line.call({ action: 'reject', pairingToken }),

  /** The cloud has granted everything before anybody is signed in: a refused device stays as it was. */
  async claim(token: string, transferPin: string, cashier?: ChosenCashier): Promise<KorvelSession> {
    if (!token.trim()) throw new UserActionError('This pairing link is incomplete.');
    if (!/^\d{4,6}$/.test(transferPin)) {
      throw new UserActionError('Enter the 4–6 digit owner transfer PIN.');
    }
    const typed = cashier && (await provePin(cashier.pin, cashier.pinSalt));
    const { pairing } = await line.claim(token, {
      transferPin,
      ...(cashier && { cashierId: cashier.id, pinSalt: cashier.pinSalt, pinHash: typed?.hash }),
    });
    const mode = modeOf(pairing.seat_type);
    const atMost = isSeatDeviceMode(mode) ? mode : 'quick_pin';
    const granted: KorvelSession = { ...sessionOf(pairing), atMost };
    const session =
      mode === 'order_taker' && !granted.firstName
        ? { ...granted, firstName: await orderTakerName(granted) }
        : granted;
    if (cashier && typed) {
      const { id: holder, pin, pinSalt: salt } = cashier;
      await learnPinHash({ holder, salt, hash: typed.kept }, await lastPinSalt(holder));
      rememberTypedPin(holder, pin, { salt, hash: typed.hash });
    }
    await beginSitting({ ...session, employeeId: cashier?.id });
    await setDeviceMode(mode);
    await enterWorkplace(session, { pairedDeviceMode: mode === 'auto' ? undefined : mode });
    await signInTill(session, true);
    // Without the profile, the device would sell without the tax and the service charge of the business.
    await refreshProfile(session.businessId);
    await endPairing();
    return session;
  },
};
