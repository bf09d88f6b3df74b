import ScanBarcode from 'lucide-react-native/icons/scan-barcode';
import { useRef, useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { fillText } from '@/platform/values/filledText';
import { clockText } from '@/platform/values/timeTexts';
import { AppText } from '@/ui/AppText';
import { atoms } from '@/ui/atoms';
import { TextField } from '@/ui/forms/TextField';
import { KitButton } from '@/ui/kit/KitButton';
import { KitSectionCard } from '@/ui/kit/KitSectionCard';
import { KitStatusChip } from '@/ui/kit/KitStatusChip';
import { colors, fontWeight } from '@/ui/tokens';
import { ConnectionChecklist, DeviceRow, InfoCard } from './AccessoryParts';

/** Nobody types as fast as a scanner, not for a whole code. */
const MS_A_LETTER = 80;

interface Scan {
  code: string;
  time: string;
}

export function BarcodeScannersTab({ onScanVerified }: { onScanVerified: (verified: boolean) => void }) {
  const [text, setText] = useState('');
  const [scan, setScan] = useState<Scan>();
  const startedAt = useRef(0);

  function type(next: string) {
    if (!text) startedAt.current = Date.now();
    setText(next);
  }

  function handleScanSubmit() {
    const code = text.trim();
    if (code.length < 4 || Date.now() - startedAt.current > code.length * MS_A_LETTER) return;
    setScan({ code, time: clockText(new Date()) });
    setText('');
    onScanVerified(true);
  }

  function handleClear() {
    setScan(undefined);
    setText('');
    onScanVerified(false);
  }

  const facts: ReadonlyArray<readonly [string, string]> = scan
    ? [
        ['Last Code', scan.code],
        ['Time', scan.time],
        [
          'Input Speed',
          fillText('{count} characters captured as one complete scan', { count: scan.code.length }),
        ],
      ]
    : [];

  return (
    <>
      <KitSectionCard title="Scan test">
        <View style={atoms.gapMd}>
          <View style={atoms.lineMd}>
            <ScanBarcode size={24} color={colors.brand} />
            <View style={atoms.fill}>
              <AppText style={atoms.semibold}>Scan Test Input · Spark Pro Ready</AppText>
              <AppText muted variant="caption">
                Focus the field below and scan a barcode. Spark Pro, Bluetooth, and USB scanners must fill the
                field and press Enter automatically.
              </AppText>
            </View>
          </View>
          <TextField
            label="Scan here"
            value={text}
            onChangeText={type}
            onSubmitEditing={handleScanSubmit}
            submitBehavior="submit"
            autoCapitalize="none"
            autoCorrect={false}
          />
          {scan ? (
            <>
              {facts.map(([label, value]) => (
                <View key={label} style={atoms.lineMd}>
                  <AppText muted style={atoms.fill}>
                    {label}
                  </AppText>
                  <AppText selectable style={styles.fact}>
                    {value}
                  </AppText>
                </View>
              ))}
              <View style={atoms.lineMd}>
                <AppText muted style={atoms.fill}>
                  Detected As
                </AppText>
                <KitStatusChip tone="success" label="Barcode Scanner" />
              </View>
              <KitButton compact tone="secondary" label="Clear Test" onPress={handleClear} />
            </>
          ) : null}
        </View>
      </KitSectionCard>
      <DeviceRow
        name={scan ? 'Barcode scanner active' : 'Scanner ready'}
        model={
          scan
            ? fillText('Verified complete scan: {code}', { code: scan.code })
            : 'Scan a code above to verify Spark Pro or any paired HID scanner'
        }
        status={scan ? 'connected' : 'unknown'}
      />
      <ConnectionChecklist
        title="Scanner connection checklist"
        items={[
          {
            ok: true,
            text: 'Set Spark Pro / scanner to HID keyboard mode',
            passLabel: 'HID keyboard mode required',
          },
          {
            ok: true,
            text: 'Pair via Android Bluetooth settings or plug in USB scanner',
            passLabel: 'Bluetooth / USB setup shown',
          },
          {
            ok: scan !== undefined,
            text: 'Scan a barcode into the test field',
            passLabel: fillText('Success: {code}', { code: scan?.code ?? '' }),
            failLabel: 'No successful scan yet',
          },
          {
            ok: scan !== undefined,
            text: 'Scanner sends Enter/Return after the code',
            passLabel: 'Complete scan detected',
            failLabel: 'Waiting for complete scan',
          },
        ]}
      />
      <InfoCard
        title="Spark Pro / Bluetooth / USB scanner setup"
        lines={[
          'Spark Pro scanner mode: choose HID / Keyboard / USB Keyboard mode so scans type into the focused field.',
          'Do not use SPP, Serial, Inventory, or Storage/Batch mode — those modes will pair but will not scan into POS fields.',
          'USB HID scanners: plug in and they work immediately — no drivers needed.',
          'Bluetooth HID scanners: pair via device Bluetooth settings, then scan into any input field.',
          'The scanner must send characters as keyboard input (HID mode).',
          'Scanners that end with an Enter/Return keystroke are fully supported.',
        ]}
      />
    </>
  );
}

const styles = StyleSheet.create({
  fact: { flexShrink: 1, fontWeight: fontWeight.semibold, fontVariant: ['tabular-nums'], textAlign: 'right' },
});
