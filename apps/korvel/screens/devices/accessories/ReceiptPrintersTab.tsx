import Printer from 'lucide-react-native/icons/printer';
import { useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { ChoiceRow, Outcome, ToggleRow } from '@/apps/korvel/components/settings/SettingRows';
import type {
  BluetoothPrinter,
  PrinterSettings,
  PrintMode,
} from '@/apps/korvel/services/printing/printingStores';
import { testDrawerPulse, testPrintReceipt } from '@/apps/korvel/services/printing/receiptPrinting';
import {
  connectBluetoothPrinter,
  hasBluetoothPrinting,
  listPairedBluetoothPrinters,
} from '@/apps/korvel/services/printing/thermal/bluetoothPrinter';
import type { Workspace } from '@/apps/korvel/services/session/setup/workspaceResolution';
import { webPage } from '@/platform/page/webPage';
import { printsReceiptsInDialog } from '@/platform/paper/print';
import { fillText } from '@/platform/values/filledText';
import { clockText } from '@/platform/values/timeTexts';
import { AppText } from '@/ui/AppText';
import { atoms } from '@/ui/atoms';
import { KitButton } from '@/ui/kit/KitButton';
import { KitSectionCard } from '@/ui/kit/KitSectionCard';
import { KitStatusChip } from '@/ui/kit/KitStatusChip';
import { Tappable } from '@/ui/Tappable';
import { colors, radii, spacing } from '@/ui/tokens';
import { useAction } from '@/ui/useAction';
import type { SavePrinterSettings } from './usePrinterSettings';

interface ModeCard {
  key: PrintMode;
  label: string;
  description: string;
  isOffered: boolean;
}

const hasBluetooth = hasBluetoothPrinting();

const modes: readonly ModeCard[] = [
  {
    key: 'android_native',
    label: 'Bluetooth Printer',
    description: 'Prints on the paired thermal printer by itself.',
    isOffered: hasBluetooth,
  },
  {
    key: 'browser',
    label: 'Browser Print',
    description: 'Opens the print dialog after each sale.',
    isOffered: printsReceiptsInDialog(),
  },
  {
    key: 'silent_bridge',
    label: 'Silent Print Bridge',
    description: 'Prints without a dialog through a program on this computer.',
    isOffered: webPage !== null,
  },
];

const papers = [
  { key: '58mm', label: '58mm' },
  { key: '80mm', label: '80mm' },
] as const;

const reasonOf = (error: unknown, otherwise: string) =>
  (error instanceof Error && error.message) || otherwise;

export interface ReceiptPrintersTabProps {
  settings: PrinterSettings;
  onSave: SavePrinterSettings;
  pairedPrinters: readonly BluetoothPrinter[];
  selectedPrinter: BluetoothPrinter | null;
  onPairedPrintersChange: (printers: BluetoothPrinter[]) => void;
  onSelectedPrinterChange: (printer: BluetoothPrinter) => void;
  workspace: Workspace;
}

export function ReceiptPrintersTab(props: ReceiptPrintersTabProps) {
  const { settings, onSave, pairedPrinters, selectedPrinter, workspace } = props;
  const { action, act } = useAction<'find' | 'print' | 'drawer' | `connect ${string}`>();
  const [found, setFound] = useState({ text: '', isGood: true });
  const [tested, setTested] = useState({ text: '', isGood: true });

  // A new device prints in no way yet.
  const [firstWay] = modes.filter(({ isOffered }) => isOffered);
  const isWayChosen = modes.some(({ key, isOffered }) => isOffered && key === settings.printMode);

  const handleFindPrinters = () =>
    act('find', async () => {
      setFound({ text: '', isGood: true });
      try {
        const printers = await listPairedBluetoothPrinters();
        props.onPairedPrintersChange(printers);
        const text =
          printers.length === 0
            ? 'No paired thermal printer found. Pair it in Android settings first.'
            : fillText(
                printers.length === 1
                  ? '{count} paired thermal printer found.'
                  : '{count} paired thermal printers found.',
                { count: printers.length },
              );
        setFound({ text, isGood: printers.length > 0 });
      } catch (error) {
        setFound({ text: reasonOf(error, 'Could not find paired printers.'), isGood: false });
      }
    });

  const handleConnectPrinter = (printer: BluetoothPrinter) =>
    act(`connect ${printer.address}`, async () => {
      setFound({ text: '', isGood: true });
      try {
        props.onSelectedPrinterChange(await connectBluetoothPrinter(printer));
        onSave({ printMode: 'android_native' });
        const text = fillText('{printer} connected and saved for receipt printing.', {
          printer: printer.name,
        });
        setFound({ text, isGood: true });
      } catch (error) {
        setFound({ text: reasonOf(error, 'Printer connection failed.'), isGood: false });
      }
    });

  const handleTestPrint = () =>
    act('print', async () => {
      setTested({ text: '', isGood: true });
      const { businessId, branchId, vertical } = workspace;
      const { printed, mode, message } = await testPrintReceipt({
        businessId,
        branchId,
        businessVertical: vertical.id,
      });
      const name = modes.find(({ key }) => key === mode)?.label ?? 'Browser Print';
      const sent = fillText('Test receipt sent via {printer} · {time}', {
        printer: name,
        time: clockText(new Date()),
      });
      setTested({ text: printed ? sent : message || 'Print failed.', isGood: printed });
    });

  const handleTestDrawer = () =>
    act('drawer', async () => {
      setTested({ text: '', isGood: true });
      const { drawerOpened, message } = await testDrawerPulse();
      const sent = fillText('Drawer pulse sent · {time}', { time: clockText(new Date()) });
      setTested({ text: drawerOpened ? sent : message || 'Drawer pulse failed.', isGood: drawerOpened });
    });

  return (
    <>
      {hasBluetooth ? (
        <KitSectionCard title="Bluetooth printer">
          <View style={atoms.gapMd}>
            {selectedPrinter ? (
              <View style={styles.row}>
                <Printer size={20} color={colors.brand} />
                <View style={atoms.fill}>
                  <AppText translate={false} style={atoms.semibold}>
                    {selectedPrinter.name}
                  </AppText>
                  <AppText translate={false} muted variant="caption">
                    {selectedPrinter.address}
                  </AppText>
                </View>
                <KitStatusChip tone="success" label="Selected" />
              </View>
            ) : (
              <AppText muted>
                Pair the printer in the Bluetooth settings of this device, then find it here.
              </AppText>
            )}
            <KitButton
              compact
              tone={selectedPrinter ? 'secondary' : 'primary'}
              label="Find paired printers"
              busy={action === 'find'}
              onPress={handleFindPrinters}
            />
            <Outcome {...found} />
            {pairedPrinters
              .filter(({ address }) => address !== selectedPrinter?.address)
              .map((printer) => (
                <View key={printer.address} style={styles.row}>
                  <View style={atoms.fill}>
                    <AppText translate={false} style={atoms.semibold}>
                      {printer.name}
                    </AppText>
                    <AppText translate={false} muted variant="caption">
                      {printer.address}
                    </AppText>
                  </View>
                  <KitButton
                    compact
                    label="Connect"
                    busy={action === `connect ${printer.address}`}
                    onPress={() => handleConnectPrinter(printer)}
                  />
                </View>
              ))}
          </View>
        </KitSectionCard>
      ) : null}
      <KitSectionCard title="Try it">
        <View style={atoms.gapMd}>
          <View style={atoms.wrap}>
            <KitButton
              compact
              label="Print test receipt"
              busy={action === 'print'}
              onPress={handleTestPrint}
              style={styles.grow}
            />
            <KitButton
              compact
              tone="secondary"
              label="Open drawer"
              busy={action === 'drawer'}
              onPress={handleTestDrawer}
              style={styles.grow}
            />
          </View>
          <Outcome {...tested} />
        </View>
      </KitSectionCard>
      <KitSectionCard title="Receipts">
        <View style={atoms.gapMd}>
          <ToggleRow
            label="Print a receipt after each sale"
            value={settings.autoPrintOnSale && isWayChosen}
            onToggle={() =>
              onSave(
                isWayChosen
                  ? { autoPrintOnSale: !settings.autoPrintOnSale }
                  : { autoPrintOnSale: true, printMode: firstWay?.key ?? settings.printMode },
              )
            }
          />
          <ChoiceRow
            label="Paper width"
            options={papers}
            chosen={settings.receiptWidth}
            onChoose={(receiptWidth) => onSave({ receiptWidth })}
          />
          <View role="radiogroup" style={atoms.gapMd}>
            {modes.map(({ key, label, description, isOffered }) => {
              const isActive = settings.printMode === key && isOffered;
              return (
                <Tappable
                  key={key}
                  role="radio"
                  aria-checked={isActive}
                  disabled={!isOffered}
                  onPress={() => onSave({ printMode: key })}
                  style={[styles.row, isActive && styles.active, !isOffered && styles.dimmed]}
                >
                  <View style={[styles.mark, isActive && styles.markActive]}>
                    <Printer size={18} color={isActive ? colors.textOnBrand : colors.brand} />
                  </View>
                  <View style={atoms.fill}>
                    <AppText style={atoms.semibold}>{label}</AppText>
                    <AppText muted variant="caption">
                      {description}
                    </AppText>
                    {isOffered ? null : (
                      <View style={styles.chip}>
                        <KitStatusChip label={key === 'android_native' ? 'Android app only' : 'Web only'} />
                      </View>
                    )}
                  </View>
                </Tappable>
              );
            })}
          </View>
        </View>
      </KitSectionCard>
    </>
  );
}

const styles = StyleSheet.create({
  grow: { flexGrow: 1 },
  row: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: spacing.md,
    padding: spacing.md,
    borderRadius: radii.md,
    borderWidth: 1,
    borderColor: colors.border,
  },
  active: { borderColor: colors.brand, backgroundColor: colors.accentSofter },
  dimmed: { opacity: 0.55 },
  chip: { alignItems: 'flex-start', marginTop: spacing.sm },
  mark: {
    width: 36,
    height: 36,
    alignItems: 'center',
    justifyContent: 'center',
    borderRadius: radii.md,
    backgroundColor: colors.accentSoft,
  },
  markActive: { backgroundColor: colors.brand },
});
