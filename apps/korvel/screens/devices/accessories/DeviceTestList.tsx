import { StyleSheet, View } from 'react-native';
import { AppText } from '@/ui/AppText';
import { atoms } from '@/ui/atoms';
import { KitSectionCard } from '@/ui/kit/KitSectionCard';
import { Tappable } from '@/ui/Tappable';
import { colors, fontWeight, radii, spacing } from '@/ui/tokens';
import type { DeviceTestKey, DeviceTestResult } from './deviceTests';

const cards: ReadonlyArray<{ key: DeviceTestKey; label: string; description: string }> = [
  { key: 'printer', label: 'Receipt printer', description: 'Prints a sample receipt.' },
  { key: 'drawer', label: 'Cash drawer', description: 'Opens the drawer without printing.' },
  { key: 'scanner', label: 'Barcode scanner', description: 'Checks the last scan in the scan test.' },
  { key: 'kitchen', label: 'Kitchen display', description: 'Checks the seat of the kitchen tablet.' },
  { key: 'display', label: 'Customer display', description: 'Checks the seat of the queue display.' },
  {
    key: 'lan',
    label: 'Local network',
    description: 'Lets the devices of this branch work without internet.',
  },
];

const buttons: Readonly<Record<DeviceTestResult['status'], string>> = {
  untested: 'Run',
  running: 'Testing…',
  success: 'Success',
  failed: 'Failed',
};

interface DeviceTestListProps {
  results: Readonly<Record<DeviceTestKey, DeviceTestResult>>;
  onRun: (key: DeviceTestKey) => void;
}

export function DeviceTestList({ results, onRun }: DeviceTestListProps) {
  return (
    <KitSectionCard title="Device tests">
      <View style={atoms.gapSm}>
        {cards.map(({ key, label, description }) => {
          const { status, message } = results[key];
          return (
            <Tappable
              key={key}
              disabled={status === 'running'}
              onPress={() => onRun(key)}
              style={[
                styles.card,
                status === 'success' && styles.succeeded,
                status === 'failed' && styles.failed,
              ]}
            >
              <View style={atoms.words}>
                <AppText style={atoms.semibold}>{label}</AppText>
                <AppText muted variant="caption">
                  {description}
                </AppText>
                {message ? (
                  <AppText
                    variant="caption"
                    aria-live="polite"
                    style={status === 'failed' ? atoms.danger : undefined}
                  >
                    {message}
                  </AppText>
                ) : null}
              </View>
              <AppText style={styles.button}>{buttons[status]}</AppText>
            </Tappable>
          );
        })}
      </View>
    </KitSectionCard>
  );
}

const styles = StyleSheet.create({
  card: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: spacing.md,
    minHeight: 56,
    padding: spacing.md,
    borderRadius: radii.md,
    borderWidth: 1,
    borderColor: colors.border,
  },
  succeeded: { borderColor: colors.brand, backgroundColor: colors.accentSofter },
  failed: { borderColor: colors.danger, backgroundColor: colors.dangerSoft },
  button: { color: colors.brandDark, fontWeight: fontWeight.bold },
});
