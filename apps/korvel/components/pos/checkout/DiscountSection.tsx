import { StyleSheet, View } from 'react-native';
import { useLoaded } from '@/apps/korvel/components/sync/useLoaded';
import { useBusinessWorkspace } from '@/apps/korvel/components/workspace/BusinessWorkspaceProvider';
import type { PosDiscountConfiguration } from '@/apps/korvel/offline/pos/cardDiscountRecords';
import type { MemberDiscountPolicy } from '@/apps/korvel/offline/pos/memberDiscountRecords';
import type { PosDiscount } from '@/apps/korvel/offline/pos/types';
import {
  cardDiscount,
  chooseDiscount,
  type DiscountChip,
} from '@/apps/korvel/services/pos/discounts/discountChoice';
import type { MemberDiscountPatch } from '@/apps/korvel/services/pos/discounts/memberDiscountPolicyService';
import {
  loadPosDiscountConfigurations,
  peekPosDiscountConfigurations,
  savePosDiscountConfiguration,
} from '@/apps/korvel/services/pos/discounts/posDiscountConfigurations';
import { CARD_DISCOUNTS } from '@/apps/korvel/services/pos/posStores';
import { formatPeso } from '@/platform/values/money';
import { AppText } from '@/ui/AppText';
import { atoms } from '@/ui/atoms';
import { useKeyedText, useVisibleText } from '@/ui/language/useVisibleText';
import { markChosen, Tappable } from '@/ui/Tappable';
import { colors, fontWeight, radii, spacing } from '@/ui/tokens';
import { CardDiscountEditor } from './CardDiscountEditor';
import { ManualDiscountEditor } from './ManualDiscountEditor';
import { MemberPresetEditor } from './MemberPresetEditor';

export interface DiscountSectionProps {
  discount?: PosDiscount;
  discountTotal: number;
  onChange: (discount: PosDiscount | undefined) => void;
  memberEligible?: boolean;
  wholesalePricingApplied?: boolean;
  memberPolicy?: MemberDiscountPolicy;
  subtotal?: number;
  /** Who sit at one table: a card's discount is on its owner's part alone. Absent: nobody shares. */
  guests?: number;
  onSaveMemberPolicy?: (patch: MemberDiscountPatch) => Promise<unknown>;
}

/** "Suki 5%", and from where on as long as it does not hold: "Suki 5% · ₱1,000.00+". */
const presetLabelOf = ({ name, minimumSubtotal }: MemberDiscountPolicy, subtotal: number) =>
  subtotal < minimumSubtotal ? `${name} · ${formatPeso(minimumSubtotal)}+` : name;

/** The one discount of a sale. */
export function DiscountSection({
  discount,
  discountTotal,
  onChange,
  memberEligible = false,
  wholesalePricingApplied = false,
  memberPolicy,
  subtotal = 0,
  guests,
  onSaveMemberPolicy,
}: DiscountSectionProps) {
  const say = useVisibleText();
  const textOf = useKeyedText();
  const { businessId, branchId } = useBusinessWorkspace();
  const { value: configurations = CARD_DISCOUNTS } = useLoaded({
    of: { businessId, branchId },
    domains: ['settings'],
    load: () => loadPosDiscountConfigurations(businessId, branchId),
    known: () => peekPosDiscountConfigurations(branchId),
  });

  function press(chip: DiscountChip) {
    const situation = {
      discount,
      configurations,
      policy: memberPolicy,
      memberEligible,
      wholesalePricingApplied,
      subtotal,
    };
    const chosen = chooseDiscount(chip, situation);
    if (chosen === discount) return;
    const isCard = chosen?.type === 'senior' || chosen?.type === 'pwd';
    onChange(isCard && guests && guests > 1 ? { ...chosen, guests } : chosen);
  }

  const card = discount?.type === 'senior' || discount?.type === 'pwd' ? discount.type : undefined;

  /** Changes what a card gives: it is the same for the next one who shows it. */
  function changeCard(configuration: PosDiscountConfiguration) {
    if (!card) return;
    onChange({ ...discount, ...cardDiscount(card, configuration, discount?.idNumber) });
    savePosDiscountConfiguration(businessId, branchId, card, configuration).catch(() => undefined);
  }

  const { senior, pwd } = configurations;
  const chips: Array<[DiscountChip, string] | false> = [
    ['none', say('None')],
    ['senior', `${say(senior.name)} ${senior.percentage}%`],
    ['pwd', `${say(pwd.name)} ${pwd.percentage}%`],
    memberEligible && !wholesalePricingApplied && ['member', say('Member')],
    // The branch's own, once somebody has set it up.
    !wholesalePricingApplied && !!memberPolicy?.enabled && ['preset', presetLabelOf(memberPolicy, subtotal)],
    ['manual', textOf('haggled_off')],
  ];
  return (
    <View style={atoms.gapMd}>
      <View style={atoms.wrap}>
        {chips.map((chip) => {
          if (!chip) return null;
          const [key, label] = chip;
          const isActive = key === (discount?.type ?? 'none');
          return (
            <Tappable
              key={key}
              {...markChosen(isActive)}
              onPress={() => press(key)}
              style={[styles.chip, isActive && styles.activeChip]}
            >
              <AppText translate={false} style={[atoms.semibold, isActive && atoms.onBrand]}>
                {label}
              </AppText>
            </Tappable>
          );
        })}
      </View>
      {memberPolicy && onSaveMemberPolicy ? (
        <MemberPresetEditor
          policy={memberPolicy}
          memberEligible={memberEligible}
          wholesalePricingApplied={wholesalePricingApplied}
          subtotal={subtotal}
          onSave={onSaveMemberPolicy}
          onApply={(rate) => onChange({ type: memberEligible ? 'member' : 'preset', rate })}
        />
      ) : null}
      {card && discount ? (
        <CardDiscountEditor
          card={card}
          discount={discount}
          configuration={configurations[card]}
          onConfigure={changeCard}
          onIdNumber={(idNumber) => onChange({ ...discount, idNumber })}
          onGuests={
            guests === undefined
              ? undefined
              : (count) => onChange({ ...discount, guests: count > 1 ? count : undefined })
          }
        />
      ) : null}
      {discount?.type === 'manual' ? <ManualDiscountEditor discount={discount} onChange={onChange} /> : null}
      {discount && discountTotal > 0 ? (
        <AppText translate={false} aria-live="polite" style={styles.applied}>
          {`${say('Discount applied:')} −${formatPeso(discountTotal)}`}
        </AppText>
      ) : null}
    </View>
  );
}

const styles = StyleSheet.create({
  chip: {
    minHeight: 44,
    justifyContent: 'center',
    paddingHorizontal: spacing.lg,
    borderRadius: radii.pill,
    borderWidth: 1,
    borderColor: colors.borderStrong,
    backgroundColor: colors.surface,
  },
  activeChip: { borderColor: colors.brand, backgroundColor: colors.brand },
  applied: { color: colors.brandDark, fontWeight: fontWeight.semibold },
});
