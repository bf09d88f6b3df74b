import { StyleSheet, View } from 'react-native';
import type { MembershipPlan } from '@/apps/korvel/offline/customers/loyaltyRecords';
import { readAmount, writeAmount } from '@/platform/values/money';
import { newUuid } from '@/platform/values/newUuid';
import { AppText } from '@/ui/AppText';
import { atoms } from '@/ui/atoms';
import { AdaptiveOptionSelector } from '@/ui/forms/AdaptiveOptionSelector';
import { TextField } from '@/ui/forms/TextField';
import { KitButton } from '@/ui/kit/KitButton';
import { colors, radii, spacing } from '@/ui/tokens';

type Cycle = MembershipPlan['cycle'];

/** As it is being typed. */
export interface PlanDraft {
  id: string;
  label: string;
  cycle: Cycle;
  price: string;
}

const CYCLES: ReadonlyArray<{ key: Cycle; label: string; months: number }> = [
  { key: 'weekly', label: 'Weekly', months: 1 },
  { key: 'monthly', label: 'Monthly', months: 1 },
  { key: 'quarterly', label: 'Every 3 months', months: 3 },
  { key: 'semiannual', label: 'Every 6 months', months: 6 },
  { key: 'annual', label: 'Yearly', months: 12 },
];

export const draftOf = ({ id, label, cycle, price }: MembershipPlan): PlanDraft => ({
  id,
  label,
  cycle,
  price: writeAmount(price),
});

export const planOf = ({ id, label, cycle, price }: PlanDraft): MembershipPlan => ({
  id,
  label: label.trim(),
  cycle,
  price: readAmount(price),
  durationMonths: CYCLES.find(({ key }) => key === cycle)?.months ?? 1,
});

export const faultOfPlans = (plans: readonly PlanDraft[]): string | undefined =>
  plans.every(({ label, price }) => label.trim() && readAmount(price) >= 0 && price.trim())
    ? undefined
    : 'Give each plan a name and a price.';

export interface MembershipPlansProps {
  plans: readonly PlanDraft[];
  /** What a new plan costs until somebody says otherwise. */
  fee: number;
  onChange: (plans: PlanDraft[]) => void;
}

/** What members choose from. Without a plan there is the one fee. */
export function MembershipPlans({ plans, fee, onChange }: MembershipPlansProps) {
  const change = (id: string, part: Partial<PlanDraft>) =>
    onChange(plans.map((plan) => (plan.id === id ? { ...plan, ...part } : plan)));
  const add = () =>
    onChange([
      ...plans,
      { id: `plan-${newUuid()}`, label: 'Monthly', cycle: 'monthly', price: writeAmount(fee || 299) },
    ]);
  return (
    <View style={atoms.gapSm}>
      <AppText style={atoms.bold}>Plans to choose from</AppText>
      {plans.map(({ id, label, cycle, price }) => (
        <View key={id} style={styles.plan}>
          <View style={atoms.row}>
            <View style={atoms.fill}>
              <TextField label="Plan" value={label} onChangeText={(text) => change(id, { label: text })} />
            </View>
            <View style={styles.price}>
              <TextField
                label="Price"
                inputMode="decimal"
                selectTextOnFocus
                value={price}
                onChangeText={(text) => change(id, { price: text })}
              />
            </View>
          </View>
          <AdaptiveOptionSelector
            accessibilityLabel="How often it is paid"
            options={CYCLES}
            selectedKey={cycle}
            onSelect={(key) => change(id, { cycle: key as Cycle })}
          />
          <KitButton
            label="Remove plan"
            tone="quiet"
            compact
            onPress={() => onChange(plans.filter((plan) => plan.id !== id))}
          />
        </View>
      ))}
      <KitButton label="Add a plan" tone="secondary" compact onPress={add} />
    </View>
  );
}

const styles = StyleSheet.create({
  plan: {
    gap: spacing.sm,
    padding: spacing.md,
    borderRadius: radii.md,
    borderWidth: 1,
    borderColor: colors.border,
  },
  price: { width: 110 },
});
