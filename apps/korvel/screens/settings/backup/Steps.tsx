import Check from 'lucide-react-native/icons/check';
import { StyleSheet, View } from 'react-native';
import { AppText } from '@/ui/AppText';
import { atoms } from '@/ui/atoms';
import { KitSectionCard } from '@/ui/kit/KitSectionCard';
import { colors, fontWeight, radii, spacing } from '@/ui/tokens';
import type { KnownBackups } from './useBackups';

/** Shows the steps that are left until the first backup is in the owner's drive. */
export function Steps({ drive, readiness, records, restores }: KnownBackups) {
  if (drive === 'unavailable' || readiness.status === 'safe') return null;
  const steps = [
    ['Create your first backup', 'On this device, in a minute.', records.length > 0],
    [
      'Connect your Google Drive account',
      'Your own account. Korvel does not charge for it.',
      drive === 'connected',
    ],
    ['Verify backup synced to Drive', 'It happens by itself about once a day.', false],
    ['Run a restore test (optional)', 'You see what it holds first.', restores.length > 0],
  ] as const;
  return (
    <KitSectionCard title="Setup Progress">
      <View style={atoms.gapMd}>
        {steps.map(([title, text, isDone], index) => (
          <View key={title} style={atoms.lineMd}>
            <View aria-hidden style={[styles.mark, isDone && styles.done]}>
              {isDone ? (
                <Check size={18} color={colors.textOnBrand} />
              ) : (
                <AppText translate={false} style={styles.number}>
                  {index + 1}
                </AppText>
              )}
            </View>
            <View style={atoms.words}>
              <AppText style={[atoms.semibold, isDone && atoms.muted]}>{title}</AppText>
              <AppText muted variant="caption">
                {isDone ? 'Done' : text}
              </AppText>
            </View>
          </View>
        ))}
      </View>
    </KitSectionCard>
  );
}

const styles = StyleSheet.create({
  mark: {
    width: 28,
    height: 28,
    alignItems: 'center',
    justifyContent: 'center',
    borderRadius: radii.pill,
    borderWidth: 2,
    borderColor: colors.brand,
    marginVertical: spacing.xs,
  },
  done: { backgroundColor: '#0B7A43', borderColor: '#0B7A43' },
  number: { color: colors.brand, fontSize: 13, lineHeight: 18, fontWeight: fontWeight.bold },
});
