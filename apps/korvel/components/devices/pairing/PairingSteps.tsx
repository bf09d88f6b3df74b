import Check from 'lucide-react-native/icons/check';
import { StyleSheet, View } from 'react-native';
import { AppText } from '@/ui/AppText';
import { atoms } from '@/ui/atoms';
import { colors, fontWeight, radii, spacing } from '@/ui/tokens';

const STEPS = ['Choose', 'Scan', 'Approve'] as const;

/** Shows where in the three steps the owner is; from 3 on all of them are done. */
export function PairingSteps({ current }: { current: number }) {
  return (
    <View style={styles.row}>
      {STEPS.map((name, index) => {
        const isDone = index < current;
        return (
          <View key={name} style={[atoms.line, index > 0 && styles.next]}>
            {index > 0 ? <View style={[styles.way, index <= current && styles.gone]} /> : null}
            <View style={[styles.mark, isDone && styles.done, index > current && styles.ahead]}>
              {isDone ? (
                <Check size={15} color={colors.textOnBrand} strokeWidth={3} />
              ) : (
                <AppText translate={false} style={styles.number}>
                  {index + 1}
                </AppText>
              )}
            </View>
            <AppText
              aria-current={index === current ? 'step' : undefined}
              style={[styles.name, index > current && atoms.muted]}
            >
              {name}
            </AppText>
          </View>
        );
      })}
    </View>
  );
}

const styles = StyleSheet.create({
  row: { flexDirection: 'row', alignItems: 'center', paddingVertical: spacing.xs },
  // A step is as wide as its name, and the ways share what is left: "Aprubahan" stood over the edge of a
  // small phone.
  next: { flexGrow: 1 },
  way: { flex: 1, height: 2, marginLeft: spacing.sm, backgroundColor: colors.borderStrong },
  gone: { backgroundColor: colors.brand },
  mark: {
    width: 26,
    height: 26,
    alignItems: 'center',
    justifyContent: 'center',
    borderWidth: 2,
    borderColor: colors.brand,
    borderRadius: radii.pill,
  },
  done: { backgroundColor: colors.brand },
  ahead: { borderColor: colors.borderStrong },
  number: { fontSize: 12, lineHeight: 16, fontWeight: fontWeight.bold, color: colors.brandDark },
  name: { fontSize: 13, fontWeight: fontWeight.bold },
});
