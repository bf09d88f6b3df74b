import { useEffect, useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { PublicPage } from '@/apps/korvel/components/customers/PublicPage';
import { QrCode } from '@/apps/korvel/components/customers/QrCode';
import { UnopenedPass } from '@/apps/korvel/components/customers/UnopenedPass';
import { sayFailure } from '@/apps/korvel/components/forms/sayFailure';
import { useLoaded } from '@/apps/korvel/components/sync/useLoaded';
import { ChoosePlan } from '@/apps/korvel/screens/customers/cards/ChoosePlan';
import { dueStatusOf } from '@/apps/korvel/services/customers/creditRules';
import {
  loyaltyPublicService,
  type PublicClaim,
  type PublicCredit,
  type PublicCustomerCard,
  type PublicProgramCard,
} from '@/apps/korvel/services/customers/loyaltyPublicService';
import { dayText, philippineBusinessDate } from '@/platform/values/businessDate';
import { fillText } from '@/platform/values/filledText';
import { formatPeso } from '@/platform/values/money';
import { AppText } from '@/ui/AppText';
import { atoms } from '@/ui/atoms';
import { KeyboardSafeFormModal } from '@/ui/forms/KeyboardSafeFormModal';
import { KitButton } from '@/ui/kit/KitButton';
import { KitListRow } from '@/ui/kit/KitListRow';
import { KitSectionCard } from '@/ui/kit/KitSectionCard';
import { KitStatusChip } from '@/ui/kit/KitStatusChip';
import { colors, fontSize, fontWeight, moduleColors, radii, spacing } from '@/ui/tokens';
import { useAction } from '@/ui/useAction';
import { ReportPayment } from './ReportPayment';
import { termText } from './termText';

type Claim = (claim: () => Promise<PublicClaim>, id: string) => void;

/** What a customer sees of themselves, with nothing but the link that the shop gave them. */
export function CustomerPassPage({ token }: { token: string }) {
  const [code, setCode] = useState<{ claim: PublicClaim; isCard: boolean }>();
  const [isPaying, setPaying] = useState(false);
  const [membership, setMembership] = useState<PublicProgramCard>();
  const { action, act } = useAction<string>(sayFailure('This reward was not claimed'));
  const loaded = useLoaded({
    of: token,
    load: async () => ({ card: await loyaltyPublicService.lookup(token) }),
  });
  const card = loaded.value?.card;
  const isKnown = Boolean(card);
  useEffect(() => {
    if (isKnown) void loyaltyPublicService.rememberPublicPassLaunch(token).catch(() => undefined);
  }, [isKnown, token]);

  if (!card) {
    return (
      <UnopenedPass
        pass={loaded}
        missing={{
          title: 'This card was not found.',
          subtitle: 'Ask at the counter for your link: it may have changed.',
        }}
        failure="Your card could not be opened."
      />
    );
  }
  const claimOf =
    (isCard: boolean): Claim =>
    (claim, id) =>
      void act(id, async () => {
        setCode({ claim: await claim(), isCard });
        loaded.again();
      });
  return (
    <PublicPage title={card.business_name}>
      <Points card={card} token={token} />
      {card.credit ? <Utang credit={card.credit} onPay={() => setPaying(true)} /> : null}
      {card.programs
        .filter(({ kind }) => kind !== 'points' || card.programs.length === 0)
        .map((program) => (
          <Program
            key={program.id}
            token={token}
            card={program}
            busy={action}
            claim={claimOf(true)}
            onChoosePlan={() => setMembership(program)}
          />
        ))}
      <Rewards card={card} token={token} busy={action} claim={claimOf(false)} />
      <OpenCodes card={card} onOpen={setCode} />
      {code ? (
        <KeyboardSafeFormModal
          visible
          title={code.claim.reward_name}
          subtitle="Show this at the counter within 30 minutes."
          onClose={() => setCode(undefined)}
          alwaysFloating
          maxWidth={400}
          preferredHeight={400}
        >
          <QrCode
            name="Reward code"
            value={loyaltyPublicService[code.isCard ? 'programClaimQrValue' : 'claimQrValue'](
              code.claim.claim_code,
            )}
          />
          <AppText translate={false} style={styles.code}>
            {code.claim.claim_code}
          </AppText>
        </KeyboardSafeFormModal>
      ) : null}
      {membership ? (
        <ChoosePlan
          publicToken={token}
          card={membership}
          onClose={() => setMembership(undefined)}
          onSent={() => {
            setMembership(undefined);
            loaded.again();
          }}
        />
      ) : null}
      {isPaying && card.credit ? (
        <ReportPayment
          publicToken={token}
          credit={card.credit}
          onClose={() => setPaying(false)}
          onSent={() => {
            setPaying(false);
            loaded.again();
          }}
        />
      ) : null}
    </PublicPage>
  );
}

function Points({ card, token }: { card: PublicCustomerCard; token: string }) {
  return (
    <View style={styles.card}>
      <AppText translate={false} style={styles.onCard}>
        {card.public_label}
      </AppText>
      <AppText translate={false} style={styles.points}>
        {card.points_balance.toLocaleString('en-PH')}
      </AppText>
      <AppText style={styles.onCard}>Points</AppText>
      <AppText translate={false} style={styles.number}>
        {loyaltyPublicService.cardNumber(token)}
      </AppText>
    </View>
  );
}

const REQUEST_CHIPS = {
  pending: { label: 'Being checked', tone: 'warning' },
  approved: { label: 'Received', tone: 'success' },
  rejected: { label: 'Declined', tone: 'danger' },
} as const;

function Utang({ credit, onPay }: { credit: PublicCredit; onPay: () => void }) {
  const { balance, due_date } = credit.account;
  const isLate = dueStatusOf({ balance, dueDate: due_date ?? undefined }).key === 'overdue';
  const waiting = credit.payment_requests.filter(({ status }) => status !== 'approved').slice(0, 3);
  return (
    <KitSectionCard title="Utang">
      <View style={styles.row}>
        <View style={atoms.fill}>
          <AppText translate={false} style={styles.figure}>
            {formatPeso(balance)}
          </AppText>
          {due_date && balance > 0 ? (
            <AppText style={isLate && styles.late}>
              {fillText('To be paid by {date}', { date: dayText(due_date) })}
            </AppText>
          ) : null}
        </View>
        {balance > 0 ? <KitButton label="Pay now" onPress={onPay} /> : null}
      </View>
      {waiting.map(({ id, amount, status, created_at }) => (
        <KitListRow
          key={id}
          title="Your payment"
          subtitle={dayText(philippineBusinessDate(created_at))}
          right={formatPeso(amount)}
          chip={<KitStatusChip {...REQUEST_CHIPS[status]} />}
        />
      ))}
      {credit.transactions.slice(0, 15).map(({ id, type, amount, description, created_at }, index, all) => (
        <KitListRow
          key={id}
          translate={false}
          title={description}
          subtitle={dayText(philippineBusinessDate(created_at))}
          right={`${type === 'payment' ? '−' : '+'}${formatPeso(amount)}`}
          rightColor={type === 'payment' ? moduleColors.cash.dark : undefined}
          last={index === all.length - 1}
        />
      ))}
    </KitSectionCard>
  );
}

interface ClaimingProps {
  token: string;
  busy: string | null;
  claim: Claim;
}

interface ProgramProps extends ClaimingProps {
  card: PublicProgramCard;
  onChoosePlan: () => void;
}

function Program({ card, token, busy, claim, onChoosePlan }: ProgramProps) {
  const { configuration, kind, current_value: stamps, expires_at, status } = card;
  const asked = card.requested_membership_plan_label;
  const target = configuration.targetCount ?? 10;
  const rewards = (configuration.catalog ?? []).filter(({ active }) => active);
  return (
    <KitSectionCard title={card.name}>
      {kind === 'punch' ? (
        <View
          role="img"
          aria-label={fillText('{stamps} of {target} stamps', { stamps, target })}
          style={styles.stamps}
        >
          {Array.from({ length: Math.min(target, 30) }, (_, index) => (
            // biome-ignore lint/suspicious/noArrayIndexKey: the stamps are nothing but their places.
            <View key={index} style={[styles.stamp, index < stamps && styles.stamped]} />
          ))}
        </View>
      ) : (
        <AppText>{status === 'pending_payment' ? 'Waiting for payment' : termText(expires_at)}</AppText>
      )}
      {asked ? (
        <AppText muted>
          {fillText('You asked for "{plan}". The shop has yet to confirm it.', { plan: asked })}
        </AppText>
      ) : null}
      {kind === 'membership' && !asked && configuration.plans?.length ? (
        <KitButton label="Choose a plan" tone="secondary" compact onPress={onChoosePlan} />
      ) : null}
      {status === 'active' && !(expires_at && expires_at < philippineBusinessDate())
        ? rewards.map(({ id, name, requirement }) => (
            <View key={id} style={styles.row}>
              <AppText translate={false} style={atoms.fill}>
                {name}
              </AppText>
              <KitButton
                label="Get it"
                tone="secondary"
                compact
                disabled={stamps < requirement}
                busy={busy === id}
                onPress={() => claim(() => loyaltyPublicService.claimProgramReward(token, card.id, id), id)}
              />
            </View>
          ))
        : null}
    </KitSectionCard>
  );
}

function Rewards({ card, token, busy, claim }: ClaimingProps & { card: PublicCustomerCard }) {
  if (card.rewards.length === 0) return null;
  return (
    <KitSectionCard title="Rewards for points">
      {card.rewards.map(({ id, reward_name, points_cost, claimable }) => (
        <View key={id} style={styles.row}>
          <View style={atoms.fill}>
            <AppText translate={false}>{reward_name}</AppText>
            <AppText muted variant="caption">
              {fillText('{points} points', { points: points_cost.toLocaleString('en-PH') })}
            </AppText>
          </View>
          <KitButton
            label="Get it"
            tone="secondary"
            compact
            disabled={!claimable}
            busy={busy === id}
            onPress={() => claim(() => loyaltyPublicService.claimReward(token, id), id)}
          />
        </View>
      ))}
    </KitSectionCard>
  );
}

interface OpenCodesProps {
  card: PublicCustomerCard;
  onOpen: (code: { claim: PublicClaim; isCard: boolean }) => void;
}

/** Somebody who closed the code too early finds it again. */
function OpenCodes({ card, onOpen }: OpenCodesProps) {
  const codes = [
    ...card.claims.map((claim) => ({ claim, isCard: false })),
    ...card.programs.flatMap(({ claims }) => claims.map((claim) => ({ claim, isCard: true }))),
  ].filter(({ claim }) => claim.status === 'pending');
  if (codes.length === 0) return null;
  return (
    <KitSectionCard title="Codes to show at the counter">
      {codes.map((code, index) => (
        <KitListRow
          key={code.claim.id}
          translate={false}
          title={code.claim.reward_name}
          subtitle={code.claim.claim_code}
          onPress={() => onOpen(code)}
          last={index === codes.length - 1}
        />
      ))}
    </KitSectionCard>
  );
}

const styles = StyleSheet.create({
  card: {
    alignItems: 'center',
    gap: spacing.xs,
    padding: spacing.xl,
    borderRadius: radii.xl,
    backgroundColor: colors.brandDark,
  },
  onCard: { color: colors.textOnBrand, fontWeight: fontWeight.semibold },
  points: { color: colors.textOnBrand, fontSize: 44, lineHeight: 52, fontWeight: fontWeight.bold },
  number: { color: colors.textOnBrand, letterSpacing: 2, paddingTop: spacing.md },
  row: { flexDirection: 'row', alignItems: 'center', gap: spacing.md, paddingVertical: spacing.xs },
  figure: { fontSize: fontSize.title, fontWeight: fontWeight.bold },
  late: { color: moduleColors.credit.dark },
  stamps: { flexDirection: 'row', flexWrap: 'wrap', gap: spacing.sm, paddingVertical: spacing.sm },
  stamp: {
    width: 32,
    height: 32,
    borderRadius: 16,
    borderWidth: 2,
    borderColor: colors.borderStrong,
  },
  stamped: { backgroundColor: colors.brand, borderColor: colors.brand },
  code: { textAlign: 'center', fontWeight: fontWeight.bold, letterSpacing: 1, paddingTop: spacing.md },
});
