import { StyleSheet, View } from 'react-native';
import type { MembershipPlan } from '@/apps/korvel/offline/customers/loyaltyRecords';
import type { PlanDraft } from '@/apps/korvel/services/customers/programDraft';
import { writeAmount } from '@/platform/values/money';
import { newUuid } from '@/platform/values/newUuid';
import { AppText } from '@/ui/AppText';
import { atoms } from '@/ui/atoms';
import { framedPart } from '@/ui/cardSurface';
import { AdaptiveOptionSelector } from '@/ui/forms/AdaptiveOptionSelector';
import { TextField } from '@/ui/forms/TextField';
import { KitButton } from '@/ui/kit/KitButton';

type Cycle = MembershipPlan['cycle'];

const CYCLES: ReadonlyArray<{ key: Cycle; label: string; months: number }> = [
  { key: 'weekly', label: 'Weekly', months: 1 },
  { key: 'monthly', label: 'Monthly', months: 1 },
  { key: 'quarterly', label: 'Every 3 months', months: 3 },
  { key: 'semiannual', label: 'Every 6 months', months: 6 },
  { key: 'annual', label: 'Yearly', months: 12 },
];

export interface MembershipPlansProps {
  plans: readonly PlanDraft[];
  /** The fee of a new plan until somebody says otherwise. */
  fee: number;
  onChange: (plans: PlanDraft[]) => void;
}

/** Edits the plans that members choose from. Without a plan there is the one fee. */
export function MembershipPlans({ plans, fee, onChange }: MembershipPlansProps) {
  const monthsOf = (cycle: Cycle) => String(CYCLES.find(({ key }) => key === cycle)?.months ?? 1);
  const change = (id: string, part: Partial<PlanDraft>) =>
    onChange(plans.map((plan) => (plan.id === id ? { ...plan, ...part } : plan)));
  const add = () =>
    onChange([
      ...plans,
      {
        id: `plan-${newUuid()}`,
        label: 'Monthly',
        cycle: 'monthly',
        price: writeAmount(fee || 299),
        months: '1',
      },
    ]);
  return (
    <View style={atoms.gapSm}>
      <AppText style={atoms.bold}>Pricing plans the customer can avail</AppText>
      <AppText muted variant="caption">
        Add plans like Weekly, Monthly, or Yearly with their own price and validity. The customer picks one
        when they register. Leave empty to use a single fee below.
      </AppText>
      {plans.map(({ id, label, cycle, price, months }) => (
        <View key={id} style={styles.plan}>
          <View style={atoms.row}>
            <View style={atoms.fill}>
              <TextField
                label="Plan name"
                value={label}
                onChangeText={(text) => change(id, { label: text })}
              />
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
          <View style={atoms.row}>
            <View style={atoms.fill}>
              <AdaptiveOptionSelector
                label="How often it is paid"
                options={CYCLES}
                minWidth={0}
                selectedKey={cycle}
                onSelect={(key) => change(id, { cycle: key as Cycle, months: monthsOf(key as Cycle) })}
              />
            </View>
            <View style={styles.price}>
              <TextField
                label="Valid months"
                inputMode="numeric"
                selectTextOnFocus
                value={months}
                onChangeText={(text) => change(id, { months: text })}
              />
            </View>
          </View>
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
    ...framedPart,
  },
  price: { width: 110 },
});
