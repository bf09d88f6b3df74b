import { useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { LinkCard } from '@/apps/korvel/components/customers/LinkCard';
import { sayFailure } from '@/apps/korvel/components/forms/sayFailure';
import { useCan } from '@/apps/korvel/components/session/useCan';
import { KorvelShell } from '@/apps/korvel/components/shell/KorvelShell';
import { useLoaded } from '@/apps/korvel/components/sync/useLoaded';
import { useBusinessWorkspace } from '@/apps/korvel/components/workspace/BusinessWorkspaceProvider';
import type {
  LoyaltyReward,
  ProgramKind,
  RegistrationPortal,
} from '@/apps/korvel/offline/customers/loyaltyRecords';
import type { KorvelRole } from '@/apps/korvel/offline/session/records';
import { ClaimDesk } from '@/apps/korvel/screens/customers/cards/ClaimDesk';
import { PROGRAM_NAMES, ProgramDialog } from '@/apps/korvel/screens/customers/cards/ProgramDialog';
import { RewardDialog } from '@/apps/korvel/screens/customers/cards/RewardDialog';
import { loyaltyRewardService } from '@/apps/korvel/services/customers/loyaltyRewardService';
import { isPortalPublished } from '@/apps/korvel/services/customers/publishedLinks';
import {
  type CustomerCard,
  rewardProgramService,
} from '@/apps/korvel/services/customers/rewardProgramService';
import { fillText } from '@/platform/values/filledText';
import { formatPeso } from '@/platform/values/money';
import { atoms } from '@/ui/atoms';
import { KeyboardSafeFormModal } from '@/ui/forms/KeyboardSafeFormModal';
import { KitButton } from '@/ui/kit/KitButton';
import { KitEmptyState } from '@/ui/kit/KitEmptyState';
import { KitListRow } from '@/ui/kit/KitListRow';
import { KitSectionCard } from '@/ui/kit/KitSectionCard';
import { KitStatusChip } from '@/ui/kit/KitStatusChip';
import { LoadingSpinner } from '@/ui/lists/LoadingSpinner';
import { spacing } from '@/ui/tokens';
import { useAction } from '@/ui/useAction';

const KINDS: readonly ProgramKind[] = ['points', 'punch', 'membership'];

/** What regulars get: codes are taken here, and whoever may sets up the cards and rewards. */
export function LoyaltyScreen({ role }: { role: KorvelRole }) {
  const { businessId, branchId } = useBusinessWorkspace();
  const branch = { businessId, branchId };
  const maySetUp = useCan('membership.manage');
  const [program, setProgram] = useState<ProgramKind>();
  const [reward, setReward] = useState<LoyaltyReward | 'new'>();
  const [portal, setPortal] = useState<RegistrationPortal>();
  const { action, act } = useAction<string>(sayFailure('This was not saved.'));
  const loaded = useLoaded({
    of: branch,
    domains: ['loyalty', 'customers'],
    load: async () => ({
      programs: await rewardProgramService.listPrograms(branch),
      rewards: await loyaltyRewardService.listRewards(businessId, branchId),
      waiting: await rewardProgramService.listPendingMemberships(branch),
    }),
  });
  const attempt = (name: string, work: () => Promise<unknown>) =>
    act(name, async () => {
      await work();
    });
  const showLink = () =>
    attempt('link', async () => setPortal(await rewardProgramService.ensurePortal(branch)));

  const { programs = [], rewards = [], waiting = [] } = loaded.value ?? {};
  const offered = rewards.filter(({ status }) => status === 'active');
  return (
    <KorvelShell role={role} subtitle="Points, cards, and rewards" showHeader>
      {loaded.value ? (
        <View style={atoms.gapMd}>
          <ClaimDesk />
          {waiting.length > 0 ? (
            <KitSectionCard title="Memberships to confirm">
              {waiting.map((card) => (
                <Waiting key={card.id} card={card} busy={action === card.id} attempt={attempt} />
              ))}
            </KitSectionCard>
          ) : null}
          <KitSectionCard
            title="Rewards for points"
            actionLabel={maySetUp ? 'Add' : undefined}
            onAction={maySetUp ? () => setReward('new') : undefined}
          >
            {offered.length === 0 ? (
              <KitEmptyState
                title="There is nothing to get for points yet."
                action={maySetUp ? { label: 'Add a reward', onPress: () => setReward('new') } : undefined}
              />
            ) : null}
            {offered.map((each, index) => (
              <KitListRow
                key={each.id}
                translate={false}
                title={each.rewardName}
                subtitle={each.description}
                right={each.pointsCost.toLocaleString('en-PH')}
                onPress={maySetUp ? () => setReward(each) : undefined}
                last={index === offered.length - 1}
              />
            ))}
          </KitSectionCard>
          <KitSectionCard
            title="Cards"
            actionLabel={maySetUp ? 'Link to join' : undefined}
            onAction={maySetUp ? showLink : undefined}
          >
            {KINDS.map((kind, index) => {
              const known = programs.find((each) => each.kind === kind);
              return (
                <KitListRow
                  key={kind}
                  title={known?.name ?? PROGRAM_NAMES[kind]}
                  chip={
                    known?.enabled ? (
                      <KitStatusChip label="Offered" tone="success" />
                    ) : (
                      <KitStatusChip label="Not offered" />
                    )
                  }
                  onPress={maySetUp ? () => setProgram(kind) : undefined}
                  last={index === KINDS.length - 1}
                />
              );
            })}
          </KitSectionCard>
        </View>
      ) : loaded.state === 'failed' ? (
        <KitEmptyState
          title="The cards could not be read."
          action={{ label: 'Try again', onPress: loaded.again }}
        />
      ) : (
        <LoadingSpinner />
      )}
      {program ? (
        <ProgramDialog
          branch={branch}
          kind={program}
          program={programs.find(({ kind }) => kind === program)}
          onClose={() => setProgram(undefined)}
        />
      ) : null}
      {reward ? (
        <RewardDialog
          branch={branch}
          reward={reward === 'new' ? undefined : reward}
          onClose={() => setReward(undefined)}
        />
      ) : null}
      {portal ? (
        <KeyboardSafeFormModal
          visible
          title="Link to join"
          onClose={() => setPortal(undefined)}
          alwaysFloating
          maxWidth={400}
          preferredHeight={460}
        >
          <LinkCard
            url={rewardProgramService.buildRegistrationUrl(portal.publicToken)}
            name="Link to join"
            isPublished={() => isPortalPublished(portal)}
            hint="Put this code on the counter: customers scan it and get their cards."
          />
        </KeyboardSafeFormModal>
      ) : null}
    </KorvelShell>
  );
}

interface WaitingProps {
  card: CustomerCard;
  busy: boolean;
  attempt: (name: string, work: () => Promise<unknown>) => void;
}

function Waiting({ card, busy, attempt }: WaitingProps) {
  const { id, customerName, requestedPlan, plan, program, paymentMethod, paymentReference } = card;
  const asked = requestedPlan ?? plan;
  const price = asked?.price ?? program.configuration.feeAmount ?? 0;
  const paid =
    paymentMethod === 'qr_payment'
      ? fillText('Paid by QR: {reference}', { reference: paymentReference ?? '—' })
      : 'Pays at the counter';
  const review = (approved: boolean) =>
    attempt(id, () => rewardProgramService.reviewMembership(id, approved));
  return (
    <View>
      <KitListRow title={customerName} subtitle={paid} right={formatPeso(price)} last />
      <View style={styles.actions}>
        <KitButton label="Decline" tone="secondary" compact onPress={() => review(false)} />
        <KitButton label="Approve" compact busy={busy} onPress={() => review(true)} />
      </View>
    </View>
  );
}

const styles = StyleSheet.create({
  actions: { flexDirection: 'row', justifyContent: 'flex-end', gap: spacing.sm, paddingBottom: spacing.sm },
});
