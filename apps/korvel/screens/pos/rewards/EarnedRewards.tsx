import { StyleSheet, View } from 'react-native';
import { CardsToGive } from '@/apps/korvel/components/customers/cards/CardsToGive';
import { useCan } from '@/apps/korvel/components/session/useCan';
import { usePageName } from '@/apps/korvel/components/shell/usePageName';
import { useLoaded } from '@/apps/korvel/components/sync/useLoaded';
import type { BranchScope } from '@/apps/korvel/offline/store/storeRegistry';
import { faultOfReward } from '@/apps/korvel/services/customers/programDraft';
import {
  activeCardsOf,
  type EarnedReward,
  listEarnedRewards,
} from '@/apps/korvel/services/pos/rewards/earnedRewards';
import { fillText, joinSentences } from '@/platform/values/filledText';
import { AppText } from '@/ui/AppText';
import { atoms } from '@/ui/atoms';
import { KitButton } from '@/ui/kit/KitButton';
import { colors, radii, spacing } from '@/ui/tokens';

interface EarnedRewardsProps {
  scope: BranchScope;
  customer: { id: string; customerName: string };
  /** One is being claimed. */
  busy: boolean;
  onClaim: (reward: EarnedReward) => void;
}

function standingOf({ card, item, missing, isLongEnough }: EarnedReward): string {
  if (card.kind === 'membership') return isLongEnough ? 'For members' : 'For members with a longer plan';
  const values = { value: card.currentValue, needed: item.requirement, missing };
  if (card.kind === 'punch') {
    return fillText(
      missing > 0 ? '{missing} more stamps needed' : '{value} stamps · {needed} needed',
      values,
    );
  }
  return fillText(missing > 0 ? '{missing} more points needed' : '{value} points · {needed} needed', values);
}

/** Lists what the cards of the customer at the counter give. */
export function EarnedRewards({ scope, customer, busy, onClaim }: EarnedRewardsProps) {
  const maySetUp = useCan('membership.manage');
  const nameOf = usePageName();
  const { value } = useLoaded({
    of: [scope.businessId, scope.branchId, customer.id],
    domains: ['loyalty', 'customers', 'inventory'],
    async load() {
      const cards = await activeCardsOf(scope, customer.id);
      return { cards, rewards: await listEarnedRewards(scope, cards) };
    },
  });
  if (!value) return null;
  const { cards, rewards } = value;
  return (
    <View style={atoms.gapSm}>
      <AppText translate={false} style={atoms.bold}>
        {customer.customerName}
      </AppText>
      {cards.length === 0 ? (
        <AppText muted>This customer has no active Points, Punch, or Membership card.</AppText>
      ) : null}
      {rewards.length === 0
        ? cards.map(({ id, programName: card }) => (
            <AppText key={id} muted>
              {joinSentences([
                fillText('{card} has no rewards yet.', { card }),
                maySetUp
                  ? fillText('Add them under {page} → Card Programs → Configure.', {
                      page: nameOf('/korvel/customers'),
                    })
                  : undefined,
              ])}
            </AppText>
          ))
        : null}
      {rewards.map((reward) => {
        const { card, item, missing, isLongEnough, isOut } = reward;
        const isReady = faultOfReward(item) === undefined;
        return (
          <View key={`${card.id}:${item.id}`} style={styles.reward}>
            <View style={atoms.fill}>
              <AppText translate={false} numberOfLines={2} style={atoms.semibold}>
                {item.name}
              </AppText>
              {item.description ? (
                <AppText translate={false} muted variant="caption" numberOfLines={2}>
                  {item.description}
                </AppText>
              ) : null}
              <AppText muted variant="caption">
                {standingOf(reward)}
              </AppText>
              {isReady ? null : (
                <AppText variant="caption" style={atoms.danger}>
                  Finish the POS value/item mapping in Catalogue setup.
                </AppText>
              )}
              {isOut ? (
                <AppText variant="caption" style={atoms.danger}>
                  This reward is out of stock.
                </AppText>
              ) : null}
            </View>
            {missing > 0 || !isReady || !isLongEnough ? null : (
              <KitButton
                compact
                tone="secondary"
                label="Claim Reward"
                disabled={busy || isOut}
                onPress={() => onClaim(reward)}
              />
            )}
          </View>
        );
      })}
      {/* A guest who comes for the first time gets the card at the counter. */}
      <CardsToGive branch={scope} customerId={customer.id} />
    </View>
  );
}

const styles = StyleSheet.create({
  reward: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: spacing.md,
    padding: spacing.md,
    borderRadius: radii.md,
    borderWidth: 1,
    borderColor: colors.border,
  },
});
