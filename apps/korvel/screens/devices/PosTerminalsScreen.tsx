/*
 * Lists the terminals of a branch with their cashier and cash, and lets this device connect, pair
 * or take over a terminal. One load gathers terminals, cash drawers, connected devices and the id
 * of this device, and each card joins a terminal with its drawer. After a takeover or a visit to
 * the connect window the load runs again, so the cards follow what was changed. A takeover passes
 * the owner's PIN first and reports its progress in a banner.
 */
import Plus from 'lucide-react-native/icons/plus';
import { useState } from 'react';
import { StyleSheet, useWindowDimensions, View } from 'react-native';
import { ConnectDeviceModal } from '@/apps/korvel/components/devices/ConnectDeviceModal';
import { ConnectedDevices } from '@/apps/korvel/components/devices/ConnectedDevices';
import { useOwnerPinGate } from '@/apps/korvel/components/settings/useOwnerPinGate';
import { KorvelShell } from '@/apps/korvel/components/shell/KorvelShell';
import { useLoaded } from '@/apps/korvel/components/sync/useLoaded';
import { useBusinessWorkspace } from '@/apps/korvel/components/workspace/BusinessWorkspaceProvider';
import type { CashDrawer } from '@/apps/korvel/offline/cash/types';
import { cashDrawerService } from '@/apps/korvel/services/cash/cashDrawerService';
import type { PosUnit } from '@/apps/korvel/services/devices/deviceStores';
import { posUnitService } from '@/apps/korvel/services/devices/posUnitService';
import { takeOverTerminal } from '@/apps/korvel/services/devices/terminalTransfer';
import { type ConnectedTill, listTills } from '@/apps/korvel/services/devices/tillConnection';
import { getKorvelRouteVisual } from '@/apps/korvel/services/navigation/routeVisuals';
import { fillText } from '@/platform/values/filledText';
import { formatPeso } from '@/platform/values/money';
import { AppText } from '@/ui/AppText';
import { atoms } from '@/ui/atoms';
import { KitButton } from '@/ui/kit/KitButton';
import { KitEmptyState } from '@/ui/kit/KitEmptyState';
import { KitSectionCard } from '@/ui/kit/KitSectionCard';
import { KitStatusChip } from '@/ui/kit/KitStatusChip';
import { colors, fontWeight, spacing } from '@/ui/tokens';
import { useAction } from '@/ui/useAction';
import { TerminalTransferBanner, type TransferState } from './TerminalTransferBanner';

/** From here two terminals stand side by side. */
const TWO_COLUMNS = 900;

/** The counters of the branch, who sells there, and every device that works for it. */
export function PosTerminalsScreen() {
  const { businessId, branchId, vertical } = useBusinessWorkspace();
  const branch = { businessId, branchId };
  const { width } = useWindowDimensions();
  // Three states in one: undefined keeps the window closed, an empty object connects a new device,
  // and an object with a unit pairs a device with that terminal.
  const [connecting, setConnecting] = useState<{ unit?: PosUnit }>();
  const [transfer, setTransfer] = useState<TransferState>();
  // Holds the id of the terminal being taken over, so only that card shows its button as busy.
  const { action, act } = useAction<string>();
  const { requireOwnerPin, pinPromptElement } = useOwnerPinGate({
    ...branch,
    relatedRoute: '/korvel/pos-terminals',
  });
  const { value, again } = useLoaded({
    of: branch,
    domains: ['cash', 'transactions', 'employees'],
    // Runs in two rounds, each with its calls side by side. A list that fails to load counts as
    // empty, so the rest of the page still shows; only a failure to tell which terminal this
    // device is fails the whole load.
    async load() {
      const [units, drawers] = await Promise.all([
        posUnitService.list(businessId, branchId).catch(() => []),
        cashDrawerService.listBranchDrawers(businessId, branchId).catch(() => []),
      ]);
      // The tills are read after the units: the device in hand may have become one of them just now.
      const [tills, { id: here }] = await Promise.all([
        listTills(branch).catch(() => []),
        posUnitService.here(branch),
      ]);
      // Tills are called by the names of the counters above: browsers and phones of one make all have the
      // same.
      const nameOf = ({ seatType, posUnitId, deviceName }: ConnectedTill) =>
        (seatType === 'cashier_pos' && units.find(({ id }) => id === posUnitId)?.name) || deviceName;
      // A till at a cashier's seat shows its terminal's name. Other seats, and tills whose
      // terminal isn't found, keep the name of their device.
      return { units, drawers, tills: tills.map((till) => ({ ...till, deviceName: nameOf(till) })), here };
    },
  });

  // Moves a terminal to this device. The drawer may be missing, which simply means that no shift
  // is open there.
  const takeOver = (unit: PosUnit, drawer: CashDrawer | undefined) =>
    act(unit.id, async () => {
      const hasShift = drawer?.shiftId !== undefined;
      // Forced only when both hold: a shift is open, and some other device is connected to this
      // terminal. Until the page has loaded, no such device is known and the answer is false.
      const isForced =
        hasShift && Boolean(value?.tills.some((till) => till.posUnitId === unit.id && !till.isThisDevice));
      // Decides which permission the owner's PIN is asked for. An open shift with another device
      // connected gives forced_takeover, an open shift alone shift_transfers, and no shift
      // pos_transfer, even if another device is connected.
      const asked = isForced ? 'forced_takeover' : hasShift ? 'shift_transfers' : 'pos_transfer';
      // Without the PIN it stops here, before the banner appears or anything is transferred.
      if (!(await requireOwnerPin(asked, { detail: `Take over ${unit.name}` }))) return;
      setTransfer({
        phase: 'working',
        message: fillText('Transferring {name}…', { name: unit.name }),
      });
      try {
        // The cashier of the old shift goes along by name, and is undefined when the terminal has
        // no drawer.
        await takeOverTerminal({ ...branch, unit, fromCashier: drawer?.cashierName, isForced });
        setTransfer({
          phase: 'done',
          message: fillText('{name} transferred to this device.', { name: unit.name }),
        });
        // Only a successful transfer loads the lists again; after a failure they stay as they
        // were, with the error in the banner.
        again();
      } catch {
        setTransfer({ phase: 'error', message: 'Could not record the transfer. Try again.' });
      }
    });

  // Until the first load is done the terminals show a loading line, and an empty branch gets a
  // hint to connect a device. The PIN prompt has to be rendered here as well, or requireOwnerPin
  // would have nowhere to ask.
  return (
    <KorvelShell subtitle="Registered POS devices and their current shift" showHeader>
      <View style={styles.page}>
        <TerminalTransferBanner state={transfer} onDismiss={() => setTransfer(undefined)} />
        <KitButton
          label="Connect a device"
          icon={<Plus size={20} color={colors.textOnBrand} />}
          onPress={() => setConnecting({})}
          style={width >= TWO_COLUMNS ? styles.beside : undefined}
        />
        {!value ? (
          <KitSectionCard title="Terminals">
            <AppText muted>Loading terminals…</AppText>
          </KitSectionCard>
        ) : value.units.length === 0 ? (
          <KitSectionCard title="Terminals">
            <KitEmptyState
              picture={getKorvelRouteVisual('/korvel/pos-terminals', vertical).image}
              title="No POS terminals yet."
              subtitle="Connect a device to register this branch's first POS terminal."
            />
          </KitSectionCard>
        ) : (
          <View style={styles.units}>
            {value.units.map((unit) => {
              // Joined by the terminal's id. A terminal without a drawer gets undefined, and its
              // card then says that no shift is active and shows dashes for the sums.
              const drawer = value.drawers.find(({ posUnitId }) => posUnitId === unit.id);
              return (
                <View key={unit.id} style={width >= TWO_COLUMNS ? styles.half : styles.whole}>
                  <Terminal
                    unit={unit}
                    drawer={drawer}
                    isHere={unit.id === value.here}
                    isBusy={action === unit.id}
                    onPair={() => setConnecting({ unit })}
                    onTakeOver={() => takeOver(unit, drawer)}
                  />
                </View>
              );
            })}
          </View>
        )}
        <ConnectedDevices branch={branch} tills={value?.tills ?? []} onChanged={again} />
      </View>
      <ConnectDeviceModal
        visible={connecting !== undefined}
        posUnitId={connecting?.unit?.id}
        posUnitName={connecting?.unit?.name}
        onClose={() => {
          // Loads again on every close, even a cancelled one, since the window doesn't tell
          // whether a device was connected.
          setConnecting(undefined);
          again();
        }}
      />
      {pinPromptElement}
    </KorvelShell>
  );
}

interface TerminalProps {
  unit: PosUnit;
  drawer?: CashDrawer;
  /**
   * True for the terminal this device already is; its card has a chip that says so and no button
   * to take it over.
   */
  isHere: boolean;
  isBusy: boolean;
  onPair: () => void;
  onTakeOver: () => void;
}

/**
 * Draws one card and keeps no state: both buttons hand over to the screen, which knows the unit
 * and its drawer.
 */
function Terminal({ unit, drawer, isHere, isBusy, onPair, onTakeOver }: TerminalProps) {
  const isActive = unit.status === 'active';
  return (
    <KitSectionCard>
      <View style={atoms.gapMd}>
        <View style={atoms.lineWrap}>
          <AppText translate={false} role="heading" style={styles.name}>
            {unit.name}
          </AppText>
          {isHere ? <KitStatusChip tone="info" label="This device" /> : null}
          <KitStatusChip tone={isActive ? 'success' : 'neutral'} label={isActive ? 'Active' : 'Disabled'} />
        </View>
        <AppText muted>
          {drawer?.cashierName
            ? fillText('Cashier: {name}', { name: drawer.cashierName })
            : 'No active shift'}
        </AppText>
        <View style={atoms.rowMd}>
          <Figure label="Opening float" amount={drawer?.openingBalance} />
          <Figure label="Expected cash" amount={drawer?.expectedCash} />
        </View>
        <View style={atoms.wrap}>
          <KitButton compact tone="secondary" label="Pair a device" onPress={onPair} />
          {isHere ? null : (
            <KitButton compact tone="quiet" label="Take over" busy={isBusy} onPress={onTakeOver} />
          )}
        </View>
      </View>
    </KitSectionCard>
  );
}

/**
 * An unknown amount is shown as a dash, while 0 is a real amount and shown as money. That is why
 * it is compared with undefined and not just tested for being falsy.
 */
function Figure({ label, amount }: { label: string; amount?: number }) {
  return (
    <View style={atoms.words}>
      <AppText muted variant="caption">
        {label}
      </AppText>
      <AppText translate={false} style={styles.amount}>
        {amount === undefined ? '—' : formatPeso(amount)}
      </AppText>
    </View>
  );
}

/**
 * On a wide window each card starts at 45%, so two fit in a row with the gap between them and a
 * third wraps. Cards also grow, so a single one in the last row fills the whole width.
 */
const styles = StyleSheet.create({
  page: { gap: spacing.lg },
  beside: { alignSelf: 'flex-start' },
  units: { flexDirection: 'row', flexWrap: 'wrap', gap: spacing.lg },
  whole: { width: '100%' },
  half: { flexGrow: 1, flexBasis: '45%' },
  name: { flexShrink: 1, fontSize: 18, lineHeight: 24, fontWeight: fontWeight.bold },
  amount: { fontSize: 18, lineHeight: 24, fontWeight: fontWeight.bold, fontVariant: ['tabular-nums'] },
});
