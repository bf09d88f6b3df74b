/*
 * Connects this device to one seat of a branch. useTarget registers the code and keeps asking for
 * the owner's decision; this screen turns each state into a title, a text, a picture and a button.
 * After approval most seats claim the connection by themselves through useConnectAlone, while the
 * cashier seat first asks for a cashier and a PIN. A successful claim opens the page that belongs
 * to the seat. The seat from the link and the seat stored with the code have to agree before the
 * device is registered.
 */
import { useState } from 'react';
import { View } from 'react-native';
import { SignInCard, useSignInAccent } from '@/apps/korvel/screens/session/SignInCard';
import { DEVICE_SEAT_TYPES, type DeviceSeatType } from '@/apps/korvel/services/devices/seatTypes';
import { devicePairingService } from '@/apps/korvel/services/pairing/devicePairingService';
import { UserActionError } from '@/apps/korvel/services/support/userFacingErrors';
import { AppText } from '@/ui/AppText';
import { atoms } from '@/ui/atoms';
import { AdaptiveOptionSelector } from '@/ui/forms/AdaptiveOptionSelector';
import { TextField } from '@/ui/forms/TextField';
import { KitButton } from '@/ui/kit/KitButton';
import { KitStatusChip } from '@/ui/kit/KitStatusChip';
import { ConnectionPicture } from './ConnectionPicture';
import { openConnected } from './openConnected';
import { useConnectAlone } from './useConnectAlone';
import { useTarget } from './useTarget';

/**
 * Appends the whole query, so the route must not have one yet: '/korvel/rider-dispatch' with
 * 'rider' becomes '/korvel/rider-dispatch?standalone=1&deviceRole=rider'.
 */
const withTask = (route: string, seat: DeviceSeatType) => `${route}?standalone=1&deviceRole=${seat}`;

/**
 * Keyed by every seat type, as are the two tables below, so a new type doesn't compile until it
 * has a landing, a result and a badge.
 */
const landings: Readonly<Record<DeviceSeatType, string>> = {
  owner_pos: '/korvel/dashboard',
  cashier_pos: '/korvel/pos',
  order_taker: withTask('/korvel/pos', 'order_taker'),
  kitchen_display: withTask('/korvel/pwa/kitchen-display/', 'kitchen_display'),
  customer_queue_display: withTask('/korvel/customer-queue', 'customer_queue_display'),
  rider: withTask('/korvel/rider-dispatch', 'rider'),
};

const results: Readonly<Record<DeviceSeatType, string>> = {
  owner_pos: 'This is now the active owner POS device.',
  cashier_pos:
    'This device now holds the shared cashier POS seat. Each cashier can switch in with their own quick PIN.',
  order_taker:
    'This device can take orders, complete sales, print receipts through the iOS or Android system print sheet, and use direct Bluetooth printing in the installed Android app. Management remains disabled.',
  kitchen_display: "This device now shows the branch's included live kitchen queue.",
  customer_queue_display: "This device now shows the branch's included customer-facing order queue.",
  rider: 'This device now opens the rider delivery workspace.',
};

const badges: Readonly<Record<DeviceSeatType, string>> = {
  owner_pos: 'OWNER POS',
  cashier_pos: 'CASHIER POS',
  order_taker: 'ORDER TAKER',
  kitchen_display: 'KITCHEN DISPLAY',
  customer_queue_display: 'CUSTOMER QUEUE DISPLAY',
  rider: 'RIDER',
};

const openWorkspace = (seat: DeviceSeatType) => openConnected(landings[seat]);

export interface DeviceConnectScreenProps {
  /**
   * Identifies the connection in each call to the pairing service.
   */
  pair?: string;
  seat?: string;
  /**
   * Six digits that are sent along with the claim; they are checked only then, not at
   * registration.
   */
  proof?: string;
}

/** The new device's side of a connection to one seat of a branch. */
export function DeviceConnectScreen({ pair = '', proof = '', ...asked }: DeviceConnectScreenProps) {
  // A missing or unknown seat counts as 'owner_pos'. That grants nothing by itself, because
  // register compares it with the seat of the code.
  const seat = DEVICE_SEAT_TYPES.find((type) => type === asked.seat) ?? 'owner_pos';
  const accent = useSignInAccent();
  const [cashierId, setCashierId] = useState('');
  const [pin, setPin] = useState('');
  const target = useTarget(pair, {
    async register() {
      // Inspected before it is registered, so a link for another seat is turned down while the
      // code is still untouched by this device's registration.
      const { seatType } = await devicePairingService.inspect(pair);
      if (seatType !== seat) {
        throw new UserActionError(
          'This device link does not match the requested seat. Ask the owner to create a new QR.',
        );
      }
      return devicePairingService.registerTarget(pair);
    },
    status: () => devicePairingService.targetStatus(pair),
    texts: {
      register: 'This pairing QR could not be opened.',
      status: 'Device approval status could not be refreshed.',
      claim: 'This device could not be connected.',
    },
  });
  const { state, error, isBusy, isDone } = target;
  // A device that was connected already, and lost the answer, finishes as if it had just been approved.
  const isApproved = state?.status === 'approved' || state?.status === 'claimed';
  // Polling ends with a rejection, as useTarget doesn't count it among the waiting states.
  const isRejected = state?.status === 'rejected';
  const cashiers = state?.cashiers ?? [];
  // A sole cashier is chosen without a tap. With two or more it stays undefined until one is
  // picked, and it becomes undefined again if a later answer no longer lists the picked one.
  const cashier =
    cashiers.find(({ id }) => id === cashierId) ?? (cashiers.length === 1 ? cashiers[0] : undefined);

  // The checks run inside claim, so what they throw appears as this screen's error just like a
  // failure of the service, and isDone stays false.
  const connect = () =>
    target.claim(async () => {
      if (seat === 'cashier_pos' && !cashier) {
        throw new UserActionError('Choose the cashier who will use this device.');
      }
      // Exactly six digits: '012345' passes, while '12345' and the empty default are stopped
      // before the service is called.
      if (!/^\d{6}$/.test(proof)) {
        throw new UserActionError(
          'This secure approval link is incomplete. Ask the owner to create a new QR.',
        );
      }
      // The empty object only lets the destructuring work without a cashier; in that case the
      // claim gets undefined as its third argument, not blank credentials.
      const { id = '', pinSalt = '' } = cashier ?? {};
      await devicePairingService.claim(pair, proof, cashier && { id, pinSalt, pin });
      // Not awaited, so the claim counts as done right away and the "Device connected" card
      // appears, with a button that opens the same page by hand.
      void openWorkspace(seat);
    });

  // The cashier seat is left out because its claim needs a choice and a PIN that only a person can
  // give.
  useConnectAlone(isApproved && seat !== 'cashier_pos', connect);

  if (isDone) {
    return (
      <SignInCard title="Device connected" text={results[seat]} picture={<ConnectionPicture shows="done" />}>
        <KitButton label="Open workspace" accent={accent} onPress={() => void openWorkspace(seat)} />
      </SignInCard>
    );
  }
  const isCashierForm = seat === 'cashier_pos' && isApproved;
  // An error closes the connection in the title only if there is no state, which means that
  // registering failed. If a later status request fails, the title stays and the asking goes on.
  // The retry button follows the same line: once approved it repeats the claim, before that it
  // registers anew.
  return (
    <SignInCard
      picture={
        <View style={atoms.gapMd}>
          <KitStatusChip tone="info" label={badges[seat]} />
          {isRejected || isCashierForm || (error && !isApproved) ? null : (
            <ConnectionPicture shows={isApproved || !state ? 'busy' : 'waiting'} number={state?.number} />
          )}
        </View>
      }
      title={
        isRejected || (error && !state)
          ? 'Connection closed'
          : isApproved
            ? 'Owner approved this device'
            : 'Waiting for owner approval'
      }
      text={
        isRejected
          ? 'The owner rejected this device connection. Ask them to create a new QR.'
          : isCashierForm
            ? 'Choose the cashier and enter their quick PIN to finish.'
            : isApproved
              ? 'Finishing the secure one-time connection now…'
              : state
                ? 'This device was detected. Approve it from the main tablet where the QR was created.'
                : undefined
      }
    >
      {isCashierForm ? (
        <View style={atoms.gapMd}>
          <AdaptiveOptionSelector
            label="Cashier"
            placeholder="Choose an active cashier"
            options={cashiers.map(({ id, fullName }) => ({ key: id, label: fullName, isName: true }))}
            selectedKey={cashier?.id}
            onSelect={(id) => {
              setCashierId(id);
              // The PIN belongs to one person, so it must not carry over to the next cashier
              // chosen.
              setPin('');
              target.clearError();
            }}
          />
          <TextField
            label="Cashier quick PIN"
            placeholder="Cashier's 4–6 digit PIN"
            inputMode="numeric"
            secureTextEntry
            maxLength={6}
            value={pin}
            onChangeText={(typed) => {
              // Keeps digits only, so that '12-34' becomes '1234' and the length check of the
              // button counts real digits.
              setPin(typed.replace(/\D/g, ''));
              target.clearError();
            }}
            onSubmitEditing={connect}
          />
        </View>
      ) : null}
      {error ? (
        <AppText aria-live="polite" style={atoms.danger}>
          {error}
        </AppText>
      ) : null}
      {isCashierForm ? (
        <KitButton
          label={isBusy ? 'Connecting...' : 'Open cashier POS'}
          accent={accent}
          busy={isBusy}
          disabled={!cashier || pin.length < 4}
          onPress={connect}
        />
      ) : error ? (
        <KitButton
          label={isBusy ? 'Connecting...' : isApproved ? 'Retry secure connection' : 'Try this QR again'}
          accent={accent}
          busy={isBusy}
          onPress={isApproved ? connect : target.tryAgain}
        />
      ) : null}
      <AppText muted variant="caption">
        The QR expires after 10 minutes, works only for this detected device, and can be used once.
      </AppText>
    </SignInCard>
  );
}
