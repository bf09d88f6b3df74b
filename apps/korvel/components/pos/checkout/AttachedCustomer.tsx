/*
 * Draws the card for the customer attached to a sale: who they are, a button to take them off, and
 * chips for points, stamps and membership. benefitsOf gathers the loyalty data in one go,
 * useLoaded hands it to the component, and a spinner stands in until it is there. The points this
 * sale would earn are not loaded but worked out at render from the total and the loaded earning
 * rule.
 */
import { StyleSheet, View } from 'react-native';
import { useLoaded } from '@/apps/korvel/components/sync/useLoaded';
import type { Customer } from '@/apps/korvel/offline/customers/types';
import { calculateEarnedPoints } from '@/apps/korvel/services/customers/loyaltyRules';
import { loyaltyService } from '@/apps/korvel/services/customers/loyaltyService';
import { membershipOf } from '@/apps/korvel/services/customers/membershipOf';
import { rewardProgramService } from '@/apps/korvel/services/customers/rewardProgramService';
import { AppText } from '@/ui/AppText';
import { atoms } from '@/ui/atoms';
import { X } from '@/ui/icons/lineIcons';
import { SpinnerRing } from '@/ui/lists/SpinnerRing';
import { Tappable } from '@/ui/Tappable';
import { colors, fontWeight, radii, spacing } from '@/ui/tokens';
import { CustomerBadge } from './CustomerBadge';

/** Reads what a customer has of points, memberships and cards. What cannot be read is left out. */
async function benefitsOf(customerId: string, businessId: string, branchId: string) {
  // The four reads run side by side, and each has its own catch: Promise.all rejects as soon as
  // one of its promises does, so without them a single failed read would lose the other three
  // answers as well.
  const [points, earnRule, membership, cards] = await Promise.all([
    loyaltyService.getBalance(businessId, customerId, branchId).catch(() => undefined),
    loyaltyService.earnRuleOf({ businessId, branchId }).catch(() => undefined),
    membershipOf({ businessId, branchId }, customerId).catch(() => undefined),
    rewardProgramService.cardsOfCustomer({ businessId, branchId }, customerId).catch(() => []),
  ]);
  // Only the first active punch card is shown, even if the customer holds several. Cards of
  // another kind or status are passed over, and no match gives undefined, which hides the chip.
  const stamps = cards.find(({ kind, status }) => kind === 'punch' && status === 'active');
  // A balance that could not be read stays undefined and does not become 0: the chip is hidden for
  // undefined but shown for a real balance of 0.
  return { points: points?.balance, earnRule, membership, stamps };
}

interface AttachedCustomerProps {
  customer: Customer;
  /**
   * Used only to work out the points to be earned, never for loading.
   */
  total: number;
  onRemove: () => void;
  businessId: string;
  branchId: string;
}

export function AttachedCustomer({ customer, total, onRemove, businessId, branchId }: AttachedCustomerProps) {
  // The key holds the same three ids that load reads. The total is left out, because a change in
  // the cart alters only the earned points, which need no new read.
  const { value: benefits } = useLoaded({
    of: [customer.id, businessId, branchId],
    domains: ['loyalty'],
    load: () => benefitsOf(customer.id, businessId, branchId),
  });
  // Until the first load is done there is nothing to take apart; the empty object leaves all four
  // undefined instead of throwing.
  const { points, earnRule, membership, stamps } = benefits ?? {};
  // Without a rule nothing is promised: 0 hides the green "+" figure. That figure sits inside the
  // points chip, so it also needs a balance that could be read.
  const earned = earnRule ? calculateEarnedPoints(total, earnRule) : 0;
  // A punch card whose program sets no target counts towards 10, so a current value of 3 reads "3
  // / 10". Numbers and the membership number are drawn with translate off, as they are data and
  // not wording.
  return (
    <View style={styles.card}>
      <CustomerBadge customer={customer}>
        <Tappable aria-label="Remove customer" hitSlop={8} onPress={onRemove} style={styles.remove}>
          <X size={18} color={colors.textMuted} />
        </Tappable>
      </CustomerBadge>
      {benefits ? (
        <View style={atoms.wrap}>
          {points === undefined ? null : (
            <View style={styles.chip}>
              <AppText style={styles.chipText}>Points</AppText>
              <AppText translate={false} style={styles.chipText}>
                {points.toLocaleString('en-PH')}
              </AppText>
              {earned > 0 ? <AppText translate={false} style={styles.earned}>{`+${earned}`}</AppText> : null}
            </View>
          )}
          {stamps ? (
            <View style={styles.chip}>
              <AppText style={styles.chipText}>Stamps</AppText>
              <AppText translate={false} style={styles.chipText}>
                {`${stamps.currentValue} / ${stamps.program.configuration.targetCount ?? 10}`}
              </AppText>
            </View>
          ) : null}
          {membership ? (
            <View style={styles.chip}>
              <AppText style={styles.chipText}>{membership.name}</AppText>
              <AppText translate={false} style={styles.chipText}>
                {membership.number}
              </AppText>
            </View>
          ) : null}
          {membership && membership.benefits.length > 0 ? (
            <AppText translate={false} muted variant="caption">
              {membership.benefits.join(' · ')}
            </AppText>
          ) : null}
          {points === undefined && !membership ? (
            <AppText muted variant="caption">
              No loyalty or membership on file
            </AppText>
          ) : null}
        </View>
      ) : (
        <SpinnerRing diameter={16} thickness={2} />
      )}
    </View>
  );
}

const styles = StyleSheet.create({
  card: {
    gap: spacing.sm,
    padding: spacing.md,
    borderRadius: radii.md,
    borderWidth: 1,
    borderColor: colors.borderStrong,
    backgroundColor: colors.accentSofter,
  },
  remove: { width: 36, height: 36, alignItems: 'center', justifyContent: 'center' },
  chip: {
    flexDirection: 'row',
    gap: 5,
    paddingHorizontal: 10,
    paddingVertical: 4,
    borderRadius: radii.pill,
    backgroundColor: colors.accentSoft,
  },
  chipText: { color: colors.brandDark, fontSize: 12, lineHeight: 16, fontWeight: fontWeight.semibold },
  earned: { color: '#15803D', fontSize: 12, lineHeight: 16, fontWeight: fontWeight.bold },
});
