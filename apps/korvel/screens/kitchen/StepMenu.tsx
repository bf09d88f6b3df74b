import { StyleSheet } from 'react-native';
import { KITCHEN_STEPS } from '@/apps/korvel/offline/orders/kitchenSteps';
import type { KitchenStep } from '@/apps/korvel/offline/orders/types';
import { type KitchenCard, stepAfter } from '@/apps/korvel/services/preparation/kitchenCards';
import { AppText } from '@/ui/AppText';
import { useVisibleText } from '@/ui/language/useVisibleText';
import { ModalLayer } from '@/ui/ModalLayer';
import { markChosen, Tappable } from '@/ui/Tappable';
import { colors, fontWeight, radii, shadows, spacing } from '@/ui/tokens';
import { nameOfOrder, STEP_NAMES } from './kitchenWords';

interface StepMenuProps {
  card: KitchenCard;
  onChoose: (status: KitchenStep) => void;
  onClose: () => void;
}

/** Any state of an order: for a step back, or several at once. */
export function StepMenu({ card, onChoose, onClose }: StepMenuProps) {
  const say = useVisibleText();
  const { status } = card;
  const next = stepAfter(card);
  return (
    <ModalLayer visible onClose={onClose} name="Kitchen status" closeName="Close" style={styles.menu}>
      <AppText translate={false} style={styles.title}>
        {nameOfOrder(card, say)}
      </AppText>
      {KITCHEN_STEPS.map((step) => (
        <Tappable
          key={step}
          {...markChosen(step === status)}
          onPress={() => onChoose(step)}
          style={[styles.step, step === next && styles.next]}
        >
          <AppText translate={false} style={[styles.text, step === next && styles.nextText]}>
            {`${step === status ? '✓' : '○'}  ${say(STEP_NAMES[step])}`}
          </AppText>
        </Tappable>
      ))}
    </ModalLayer>
  );
}

const styles = StyleSheet.create({
  menu: {
    width: 380,
    maxWidth: '92%',
    alignSelf: 'center',
    padding: spacing.sm,
    borderRadius: radii.lg,
    backgroundColor: colors.surface,
    ...shadows.drawer,
  },
  title: { padding: spacing.md, fontSize: 16, fontWeight: fontWeight.bold },
  step: { minHeight: 60, justifyContent: 'center', paddingHorizontal: spacing.xl, borderRadius: radii.md },
  next: { backgroundColor: colors.brand },
  text: { fontSize: 20, lineHeight: 26, fontWeight: fontWeight.semibold },
  nextText: { color: colors.textOnBrand },
});
