import { useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { CustomerPremiumPassPanel } from '@/apps/korvel/components/customers/cards/CustomerPremiumPassPanel';
import { sayFailure } from '@/apps/korvel/components/forms/sayFailure';
import { useUnsavedChanges } from '@/apps/korvel/components/forms/unsavedChanges';
import { useVerifiedKorvelSession } from '@/apps/korvel/components/session/KorvelAccessProvider';
import { useCan } from '@/apps/korvel/components/session/useCan';
import { useLoaded } from '@/apps/korvel/components/sync/useLoaded';
import type { BranchScope } from '@/apps/korvel/offline/store/storeRegistry';
import { adjustValue } from '@/apps/korvel/services/customers/correctCard';
import { customerService } from '@/apps/korvel/services/customers/customerService';
import { calculateEarnedPoints } from '@/apps/korvel/services/customers/loyaltyRules';
import { loyaltyService } from '@/apps/korvel/services/customers/loyaltyService';
import { UserActionError } from '@/apps/korvel/services/support/userFacingErrors';
import { dayText } from '@/platform/values/businessDate';
import { fillText } from '@/platform/values/filledText';
import { readAmount } from '@/platform/values/money';
import { AppText } from '@/ui/AppText';
import { atoms } from '@/ui/atoms';
import { CheckRow } from '@/ui/forms/CheckRow';
import { KeyboardSafeFormModal } from '@/ui/forms/KeyboardSafeFormModal';
import { MoneyField } from '@/ui/forms/MoneyField';
import { TextField } from '@/ui/forms/TextField';
import { KitButton } from '@/ui/kit/KitButton';
import { KitListRow } from '@/ui/kit/KitListRow';
import { KitSectionCard } from '@/ui/kit/KitSectionCard';
import { useStoredText, useVisibleText } from '@/ui/language/useVisibleText';
import { LoadingSpinner } from '@/ui/lists/LoadingSpinner';
import { fontWeight } from '@/ui/tokens';
import { useAction } from '@/ui/useAction';

export interface PointsDialogProps {
  branch: BranchScope;
  customerId: string;
  onClose: () => void;
}

/** A customer's points: for a purchase that was forgotten, for what they take home, and to put a mistake right. */
export function PointsDialog({ branch, customerId, onClose }: PointsDialogProps) {
  const say = useVisibleText();
  const told = useStoredText();
  const createdBy = useVerifiedKorvelSession()?.userId;
  const mayGive = useCan('membership.manage');
  const [amount, setAmount] = useState('');
  const [isPromo, setPromo] = useState(false);
  const [points, setPoints] = useState('');
  const [reason, setReason] = useState('');
  const [status, setStatus] = useState<string>();
  useUnsavedChanges([amount, points, reason].some((text) => text.trim() !== ''));
  const { action, act } = useAction<string>();
  const { value } = useLoaded({
    of: [branch, customerId],
    domains: ['customers', 'loyalty'],
    load: async () => ({
      customer: await customerService.getCustomer(customerId),
      balance: (await loyaltyService.getBalance(branch.businessId, customerId)).balance,
      history: await loyaltyService.listHistory({ businessId: branch.businessId, customerId }),
      old: await loyaltyService.oldPointsOf(branch, customerId),
      promo: await loyaltyService.promoOf(branch),
    }),
  });
  const customer = value?.customer;
  if (!customer) {
    return (
      <KeyboardSafeFormModal visible title="Points" preferredHeight="content" onClose={onClose}>
        {value ? <AppText muted>This customer is no longer there.</AppText> : <LoadingSpinner />}
      </KeyboardSafeFormModal>
    );
  }
  const { balance, history, old, promo } = value;
  const holder = { ...branch, customerId, customerName: customer.customerName, kind: 'points' as const };
  const attempt = (name: string, failure: string, work: () => Promise<string>) => () =>
    act(name, () => work().then(setStatus, sayFailure(failure)));

  const earn = attempt('earn', 'Points not added', async () => {
    const spent = readAmount(amount);
    if (!(spent > 0)) throw new UserActionError('Use a simple amount like 500.');
    const earned =
      calculateEarnedPoints(spent, await loyaltyService.earnRuleOf(branch)) * (isPromo ? promo : 1);
    if (earned === 0) throw new UserActionError('This purchase does not earn loyalty points.');
    await adjustValue(holder, earned, 'Manual purchase points');
    setAmount('');
    return fillText('{count} points added.', { count: Math.trunc(earned) });
  });
  const redeem = attempt('redeem', 'Cannot redeem', async () => {
    const given = readAmount(points);
    if (!(given > 0)) throw new UserActionError('Use a simple number like 100.');
    await loyaltyService.redeemPoints({
      ...branch,
      customerId,
      points: given,
      reason: 'Staff redemption',
      createdBy,
      redeemRule: {
        points: given,
        rewardType: 'discount',
        discountAmount: given / 2,
        rewardLabel: 'Staff redemption',
      },
    });
    setPoints('');
    return 'Points redeemed.';
  });
  const reversed = new Set(history.map(({ sourceLoyaltyId }) => sourceLoyaltyId));
  const last = history.find(
    ({ id, action: done, programId }) => done !== 'reversed' && !programId && !reversed.has(id),
  );
  const reverse = attempt('reverse', 'Cannot reverse', async () => {
    if (!last) throw new UserActionError('No reversible loyalty entry was found.');
    if (!reason.trim()) throw new UserActionError('Add a reason before reversing.');
    await loyaltyService.reverseEntry({ loyaltyEntryId: last.id, reason, createdBy });
    setReason('');
    return 'Reversal recorded without changing old history.';
  });
  const expire = attempt('expire', 'Points not taken off', async () => {
    await adjustValue(holder, -old.points, 'Expired');
    return 'Expired points taken off.';
  });
  const button = (name: string, label: string, onPress: () => void) => (
    <KitButton
      tone="secondary"
      label={label}
      busy={action === name}
      disabled={action !== null}
      onPress={onPress}
    />
  );

  return (
    <KeyboardSafeFormModal
      visible
      title={customer.customerName}
      asTyped="title"
      subtitle={customer.phone}
      onClose={onClose}
      maxWidth={640}
      preferredHeight={800}
    >
      <View style={atoms.gapMd}>
        <View style={styles.balance}>
          <AppText muted>Points</AppText>
          <AppText translate={false} style={styles.figure}>
            {balance.toLocaleString('en-PH')}
          </AppText>
          {status ? <AppText aria-live="polite">{status}</AppText> : null}
        </View>
        {old.points >= 1 ? (
          <KitSectionCard>
            <AppText>
              {fillText('{count} points are older than {days} days.', {
                count: Math.trunc(old.points),
                days: old.days,
              })}
            </AppText>
            {button('expire', 'Take them off', expire)}
          </KitSectionCard>
        ) : null}
        <View style={atoms.wrapMd}>
          {mayGive ? (
            <View style={styles.block}>
              <MoneyField label="Purchase without its points" value={amount} onChangeText={setAmount} />
              {promo > 1 ? (
                <CheckRow
                  label={fillText('Promo: {times} times the points', { times: promo })}
                  checked={isPromo}
                  onChange={setPromo}
                />
              ) : null}
              {button('earn', 'Add points', earn)}
            </View>
          ) : null}
          <View style={styles.block}>
            <TextField label="Points to redeem" inputMode="decimal" value={points} onChangeText={setPoints} />
            {readAmount(points) > 0 ? (
              <AppText muted variant="caption">
                {fillText('Worth {amount}', { amount: `₱${(readAmount(points) / 2).toFixed(2)}` })}
              </AppText>
            ) : null}
            {button('redeem', 'Redeem', redeem)}
          </View>
        </View>
        <CustomerPremiumPassPanel branch={branch} customer={customer} />
        <KitSectionCard title="History">
          {history.length === 0 ? <AppText muted>No points yet.</AppText> : null}
          {history.slice(0, 50).map((entry) => (
            <KitListRow
              key={entry.id}
              translate={false}
              title={told(entry.reason ?? '')}
              subtitle={[dayText(entry.createdAt), entry.programId && say('Stamps')]
                .filter(Boolean)
                .join(' · ')}
              right={`${entry.pointsDelta > 0 ? '+' : '−'}${Math.abs(entry.pointsDelta).toLocaleString('en-PH')}`}
              rightColor={entry.pointsDelta > 0 ? '#0B7A43' : '#B91C1C'}
            />
          ))}
          {last && (mayGive || last.pointsDelta > 0) ? (
            <View style={styles.reverse}>
              <TextField
                label={fillText('Take back the last one: {entry}', { entry: told(last.reason ?? '') })}
                placeholder="Why?"
                value={reason}
                onChangeText={setReason}
              />
              {button('reverse', 'Take back', reverse)}
            </View>
          ) : null}
        </KitSectionCard>
      </View>
    </KeyboardSafeFormModal>
  );
}

const styles = StyleSheet.create({
  balance: { alignItems: 'center' },
  figure: { color: '#9A5200', fontSize: 38, lineHeight: 46, fontWeight: fontWeight.bold },
  block: { flexGrow: 1, flexBasis: 220, gap: 8 },
  reverse: { gap: 8, paddingTop: 12 },
});
