import { useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { isPaid } from '@/apps/korvel/components/customers/cards/isPaid';
import { sayFailure } from '@/apps/korvel/components/forms/sayFailure';
import { useLoaded } from '@/apps/korvel/components/sync/useLoaded';
import type { BranchScope } from '@/apps/korvel/offline/store/storeRegistry';
import {
  type CustomerCard,
  feeOf,
  rewardProgramService,
} from '@/apps/korvel/services/customers/rewardProgramService';
import { fillText } from '@/platform/values/filledText';
import { formatPeso } from '@/platform/values/money';
import { AppText } from '@/ui/AppText';
import { KitButton } from '@/ui/kit/KitButton';
import { KitListRow } from '@/ui/kit/KitListRow';
import { KitSectionCard } from '@/ui/kit/KitSectionCard';
import { spacing } from '@/ui/tokens';
import { useAction } from '@/ui/useAction';

function paymentOf({ paymentMethod, paymentReference }: CustomerCard): string {
  if (paymentMethod !== 'qr_payment') return 'Pay at counter';
  return paymentReference
    ? fillText('QR payment · Reference {reference}', { reference: paymentReference })
    : 'QR payment · Reference not supplied';
}

/** Who has asked for a membership, or for another plan: it begins once somebody has seen the money. */
export function PendingMemberships({ branch }: { branch: BranchScope }) {
  const [outcome, setOutcome] = useState<string>();
  const { action, act } = useAction<string>(sayFailure('Membership review was not saved.'));
  const { value: waiting = [] } = useLoaded({
    of: branch,
    domains: ['loyalty', 'customers'],
    load: () => rewardProgramService.listPendingMemberships(branch),
  });
  if (waiting.length === 0 && !outcome) return null;
  const review = (id: string, approved: boolean, fee = 0) =>
    act(`${id} ${approved}`, async () => {
      if (!(await isPaid(fee))) return;
      await rewardProgramService.reviewMembership(id, approved);
      setOutcome(approved ? 'Membership approved and activated.' : 'Membership request declined.');
    });
  return (
    <KitSectionCard title="Membership requests awaiting approval">
      {outcome ? <AppText aria-live="polite">{outcome}</AppText> : null}
      {waiting.map((card) => {
        const { id, customerName, requestedPlan, plan, program } = card;
        const asked = requestedPlan ?? plan;
        const fee = feeOf(program, asked);
        return (
          <View key={id}>
            <KitListRow
              translate={false}
              title={customerName}
              subtitle={asked?.label}
              right={formatPeso(fee)}
              last
            />
            <KitListRow title={paymentOf(card)} last />
            <View style={styles.acts}>
              <KitButton
                label="Decline"
                tone="secondary"
                compact
                busy={action === `${id} false`}
                onPress={() => review(id, false)}
              />
              <KitButton
                label="Approve"
                compact
                busy={action === `${id} true`}
                onPress={() => review(id, true, fee)}
              />
            </View>
          </View>
        );
      })}
    </KitSectionCard>
  );
}

const styles = StyleSheet.create({
  acts: { flexDirection: 'row', justifyContent: 'flex-end', gap: spacing.sm, paddingBottom: spacing.sm },
});
