import { StyleSheet, View } from 'react-native';
import { CATERING_STEPS } from '@/apps/korvel/services/orders/cateringForm';
import { fillText } from '@/platform/values/filledText';
import { AppText } from '@/ui/AppText';
import { atoms } from '@/ui/atoms';
import { useVisibleText } from '@/ui/language/useVisibleText';
import { Tappable } from '@/ui/Tappable';
import { colors, fontWeight, spacing } from '@/ui/tokens';

interface CateringStepsProps {
  /** Counted from 0. */
  step: number;
  /** Steps that are done can be gone back to. */
  onGoTo?: (step: number) => void;
}

/** Shows where somebody is in the booking, and what lies behind them. */
export function CateringSteps({ step, onGoTo }: CateringStepsProps) {
  const say = useVisibleText();
  return (
    <View style={atoms.row}>
      {CATERING_STEPS.map((name, index) => {
        const isDone = index < step;
        const label = isDone ? `✓ ${say(name)}` : `${index + 1}. ${say(name)}`;
        return (
          <Tappable
            key={name}
            aria-label={fillText('Catering step {step} of 4', { step: index + 1 })}
            aria-current={index === step ? 'step' : undefined}
            disabled={!isDone || !onGoTo}
            onPress={() => onGoTo?.(index)}
            style={styles.step}
          >
            <View style={[styles.bar, index <= step && styles.reached]} />
            <AppText
              translate={false}
              numberOfLines={1}
              style={[styles.name, index === step ? styles.current : atoms.muted]}
            >
              {label}
            </AppText>
          </Tappable>
        );
      })}
    </View>
  );
}

const styles = StyleSheet.create({
  step: { flex: 1, minWidth: 0, minHeight: 44, justifyContent: 'center', gap: spacing.xs },
  bar: { height: 5, borderRadius: 3, backgroundColor: colors.borderStrong },
  reached: { backgroundColor: colors.brand },
  name: { fontSize: 12, fontWeight: fontWeight.semibold },
  current: { color: colors.brandDark },
});
