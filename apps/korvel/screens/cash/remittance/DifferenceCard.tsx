import Trash2 from 'lucide-react-native/icons/trash-2';
import { useState } from 'react';
import { StyleSheet, View } from 'react-native';
import type { Form } from '@/apps/korvel/components/forms/useForm';
import { unexplainedOf } from '@/apps/korvel/offline/cash/cashRules';
import type { BranchScope } from '@/apps/korvel/offline/store/storeRegistry';
import type { VarianceInput } from '@/apps/korvel/services/remittance/submitRemittance';
import { fillText } from '@/platform/values/filledText';
import { formatPeso } from '@/platform/values/money';
import { AppText } from '@/ui/AppText';
import { atoms } from '@/ui/atoms';
import { TextField } from '@/ui/forms/TextField';
import { KitButton } from '@/ui/kit/KitButton';
import { KitSectionCard } from '@/ui/kit/KitSectionCard';
import { Tappable } from '@/ui/Tappable';
import { colors, fontSize, fontWeight } from '@/ui/tokens';
import { ExplanationForm } from './ExplanationForm';
import type { RemittanceForm } from './remittanceForm';
import { VARIANCE_LABELS } from './varianceTypes';

export interface DifferenceCardProps {
  place: BranchScope;
  /** Below zero: cash is missing. */
  difference: number;
  items: readonly VarianceInput[];
  onItems: (items: readonly VarianceInput[]) => void;
  form: Form<RemittanceForm>;
  isBlind: boolean;
  /** Somebody else decides what becomes of the rest. */
  waitsForOwner: boolean;
}

/** Asks the cashier about cash that is missing, or too much. */
export function DifferenceCard(props: DifferenceCardProps) {
  const { place, difference, items, onItems, form, isBlind, waitsForOwner } = props;
  const [isAdding, setIsAdding] = useState(false);
  const remainder = unexplainedOf(difference, items);
  const isShort = difference < 0;
  const reason = (
    <TextField
      label="What happened?"
      placeholder="e.g. Wrong change given, or: I do not know"
      multiline
      {...form.longText('overallReason')}
    />
  );
  if (isBlind) return <KitSectionCard>{reason}</KitSectionCard>;
  return (
    <KitSectionCard>
      <View style={atoms.gapMd}>
        <AppText role="status" style={[styles.difference, isShort && atoms.danger]}>
          {fillText(isShort ? 'Short by {amount}' : 'Over by {amount}', {
            amount: formatPeso(Math.abs(difference)),
          })}
        </AppText>
        {reason}
        {items.map((item) => (
          <View key={`${item.type}:${item.title}:${item.amount}`} style={atoms.lineMd}>
            <View style={atoms.fill}>
              <AppText translate={false} numberOfLines={1} style={styles.title}>
                {item.title}
              </AppText>
              <AppText muted>{VARIANCE_LABELS[item.type]}</AppText>
            </View>
            <AppText translate={false} style={styles.title}>
              {formatPeso(item.amount)}
            </AppText>
            <Tappable
              aria-label="Remove explanation"
              hitSlop={10}
              onPress={() => onItems(items.filter((other) => other !== item))}
            >
              <Trash2 size={18} color={colors.textMuted} />
            </Tappable>
          </View>
        ))}
        {remainder > 0 ? (
          <>
            <KitButton
              label={isShort ? 'Add an expense, bill or correction' : 'Add a correction'}
              tone="secondary"
              compact
              onPress={() => setIsAdding(true)}
            />
            {waitsForOwner || items.length > 0 ? (
              <AppText muted>
                {fillText(
                  waitsForOwner
                    ? '{amount} stays unexplained. The owner decides about it.'
                    : '{amount} stays unexplained.',
                  { amount: formatPeso(remainder) },
                )}
              </AppText>
            ) : null}
          </>
        ) : null}
      </View>
      {isAdding ? (
        <ExplanationForm
          {...place}
          remainder={remainder}
          isShort={isShort}
          onAdd={(item) => onItems([...items, item])}
          onClose={() => setIsAdding(false)}
        />
      ) : null}
    </KitSectionCard>
  );
}

const styles = StyleSheet.create({
  difference: { color: colors.text, fontSize: fontSize.title, fontWeight: fontWeight.bold },
  title: { fontWeight: fontWeight.semibold, fontVariant: ['tabular-nums'] },
});
