/*
 * Shows the settings of a counter's devices in three tabs, with a list of device tests beside
 * them. The inner component holds what the tabs and the list share: printer settings, the chosen
 * printer and the result of each test. Most tests run through runDeviceTest, but the scanner's
 * result comes from its own tab, which reports back once a code was scanned.
 */
import { useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { Outcome } from '@/apps/korvel/components/settings/SettingRows';
import { KorvelShell } from '@/apps/korvel/components/shell/KorvelShell';
import { useLoaded } from '@/apps/korvel/components/sync/useLoaded';
import { useBusinessWorkspace } from '@/apps/korvel/components/workspace/BusinessWorkspaceProvider';
import type { BluetoothPrinter } from '@/apps/korvel/services/printing/printingStores';
import { getSelectedBluetoothPrinter } from '@/apps/korvel/services/printing/thermal/bluetoothPrinter';
import type { Workspace } from '@/apps/korvel/services/session/setup/workspaceResolution';
import { AppText } from '@/ui/AppText';
import { NotebookTabs } from '@/ui/kit/NotebookTabs';
import { spacing } from '@/ui/tokens';
import { BarcodeScannersTab } from './accessories/BarcodeScannersTab';
import { CashDrawerTab } from './accessories/CashDrawerTab';
import { DeviceTestList } from './accessories/DeviceTestList';
import { type DeviceTestKey, type DeviceTestResult, runDeviceTest } from './accessories/deviceTests';
import { ReceiptPrintersTab } from './accessories/ReceiptPrintersTab';
import { usePrinterSettings } from './accessories/usePrinterSettings';

const PRINTERS = 'Receipt Printers';
const SCANNERS = 'Barcode Scanners';
/**
 * The name serves as both key and label, so the comparisons below depend on these exact words. The
 * drawer needs no constant, since it is what remains when the other two don't match.
 */
const TABS = [PRINTERS, SCANNERS, 'Cash Drawer'].map((name) => ({ key: name, label: name }));

const untested: DeviceTestResult = { status: 'untested', message: '' };

/** Printers, scanners and the cash drawer of the counter. */
export function AccessoriesScreen() {
  // The key names the business and branch. Changing either mounts a new Accessories, so test
  // results and a chosen printer never carry over to another branch.
  const workspace = useBusinessWorkspace();
  return (
    <KorvelShell subtitle="Printers, scanners and the cash drawer">
      <Accessories key={`${workspace.businessId}:${workspace.branchId}`} workspace={workspace} />
    </KorvelShell>
  );
}

function Accessories({ workspace }: { workspace: Workspace }) {
  const { businessId, branchId, vertical } = workspace;
  const { settings, error, save } = usePrinterSettings({ businessId, branchId });
  // The printer remembered from before. One picked on this screen goes ahead of it, and until
  // either is known the printer tab receives null.
  const stored = useLoaded({ of: 'printer', load: getSelectedBluetoothPrinter });
  const [tab, setTab] = useState(PRINTERS);
  // Kept here and not in the tab, which is unmounted when another tab opens and would lose the
  // list.
  const [pairedPrinters, setPairedPrinters] = useState<BluetoothPrinter[]>([]);
  const [connected, setConnected] = useState<BluetoothPrinter>();
  const [results, setResults] = useState<Record<DeviceTestKey, DeviceTestResult>>({
    printer: untested,
    scanner: untested,
    drawer: untested,
    kitchen: untested,
    lan: untested,
    display: untested,
  });

  // Builds on the latest results and not on those of the last render, so two tests that end close
  // together don't wipe out each other's entry.
  const setResult = (key: DeviceTestKey, result: DeviceTestResult) =>
    setResults((before) => ({ ...before, [key]: result }));

  // Runs one test from the list. The scanner can't be tested by a button alone, as somebody has to
  // scan a code: unless that has already succeeded, the test is marked as failed and the scanner
  // tab opens.
  async function run(key: DeviceTestKey) {
    if (key === 'scanner') {
      if (results.scanner.status === 'success') return;
      setResult(key, {
        status: 'failed',
        message: 'No scanner scan verified yet. Open Barcode Scanners and scan a code in HID keyboard mode.',
      });
      setTab(SCANNERS);
      return;
    }
    // Shows the running state first; the second call replaces it when the test has answered.
    setResult(key, { status: 'running', message: 'Testing now…' });
    setResult(key, await runDeviceTest(key, { businessId, branchId, businessVertical: vertical.id }));
  }

  // Called by the scanner tab in both directions: a good scan marks the test as passed, and
  // clearing the scan puts it back to untested.
  const handleScanVerified = (verified: boolean) =>
    setResult(
      'scanner',
      verified
        ? {
            status: 'success',
            message:
              'Scanner verified from the Barcode Scanners tab. Spark Pro / HID input is ready for POS.',
          }
        : {
            status: 'untested',
            message:
              'Scan test cleared. Open Barcode Scanners and scan a code to verify Spark Pro / HID input.',
          },
    );

  // The scanner tab works without the printer settings and so is asked for first; the other two
  // wait until settings are there. The test list appears with the settings, or with an error, so a
  // failed load doesn't hide it.
  return (
    <View style={styles.page}>
      <View style={styles.main}>
        <NotebookTabs connectToNext={false} items={TABS} active={tab} onChange={setTab} />
        <Outcome text={error} isGood={false} />
        {tab === SCANNERS ? (
          <BarcodeScannersTab onScanVerified={handleScanVerified} />
        ) : !settings ? (
          <AppText muted>Loading settings…</AppText>
        ) : tab === PRINTERS ? (
          <ReceiptPrintersTab
            settings={settings}
            onSave={save}
            pairedPrinters={pairedPrinters}
            selectedPrinter={connected ?? stored.value ?? null}
            onPairedPrintersChange={setPairedPrinters}
            onSelectedPrinterChange={setConnected}
            workspace={workspace}
          />
        ) : (
          <CashDrawerTab settings={settings} onSave={save} />
        )}
      </View>
      {/* On a phone it stands below the settings, which would push its buttons away. */}
      {settings || error ? (
        <View style={styles.side}>
          <DeviceTestList results={results} onRun={run} />
        </View>
      ) : null}
    </View>
  );
}

/**
 * The two columns stand side by side while 420 and 280 plus the gap fit, and wrap below each other
 * when they don't. Spare width is shared three to one: of 400 extra, the settings take 300 and the
 * tests 100.
 */
const styles = StyleSheet.create({
  page: { flexDirection: 'row', flexWrap: 'wrap', alignItems: 'flex-start', gap: spacing.lg },
  main: { flexGrow: 3, flexShrink: 1, flexBasis: 420, minWidth: 0, maxWidth: '100%', gap: spacing.md },
  side: { flexGrow: 1, flexShrink: 1, flexBasis: 280, minWidth: 0, maxWidth: '100%' },
});
