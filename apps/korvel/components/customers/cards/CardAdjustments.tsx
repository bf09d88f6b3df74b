import { type ReactNode, useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { sayFailure } from '@/apps/korvel/components/forms/sayFailure';
import { useCan } from '@/apps/korvel/components/session/useCan';
import { useLoaded } from '@/apps/korvel/components/sync/useLoaded';
import type { ProgramKind } from '@/apps/korvel/offline/customers/loyaltyRecords';
import type { Customer } from '@/apps/korvel/offline/customers/types';
import type { BranchScope } from '@/apps/korvel/offline/store/storeRegistry';
import { adjustValue, correctionText, setCardExpiry } from '@/apps/korvel/services/customers/correctCard';
import {
  type CustomerCard,
  feeOf,
  rewardProgramService,
} from '@/apps/korvel/services/customers/rewardProgramService';
import { getVisibleCustomerValuePrograms } from '@/apps/korvel/services/customers/valuePrograms';
import { UserActionError } from '@/apps/korvel/services/support/userFacingErrors';
import { readAmount } from '@/platform/values/money';
import { AppText } from '@/ui/AppText';
import { atoms } from '@/ui/atoms';
import { DateInput } from '@/ui/forms/DateInput';
import { TextField } from '@/ui/forms/TextField';
import { KitButton } from '@/ui/kit/KitButton';
import { KitSectionCard } from '@/ui/kit/KitSectionCard';
import { useAction } from '@/ui/useAction';
import { FeeStaysNote } from './FeeStaysNote';

const Line = ({ children, buttons }: { children: ReactNode; buttons: ReactNode }) => (
  <View style={styles.line}>
    <View style={styles.field}>{children}</View>
    {buttons}
  </View>
);

export interface CardAdjustmentsProps {
  branch: BranchScope;
  customer: Customer;
  cards: readonly CustomerCard[];
  /** Given what was done. */
  onDone: (text: string) => void;
}

/**
 * Adjusts a customer's cards for what a sale did not write down: a forgotten card, an old paper one, a
 * mistake.
 */
export function CardAdjustments({ branch, customer, cards, onDone }: CardAdjustmentsProps) {
  const mayGive = useCan('membership.manage');
  const [points, setPoints] = useState('1');
  const [punches, setPunches] = useState('1');
  const visible = getVisibleCustomerValuePrograms(cards);
  const punchCard = visible.find(({ kind }) => kind === 'punch');
  const membership = visible.find(({ kind }) => kind === 'membership');
  const { value: programs = [] } = useLoaded({
    of: branch,
    domains: ['loyalty'],
    load: () => rewardProgramService.listPrograms(branch),
  });
  const isOffered = (wanted: ProgramKind) => programs.some(({ kind, enabled }) => enabled && kind === wanted);
  const [expiry, setExpiry] = useState<string>();
  const isShorter = expiry !== undefined && expiry < (membership?.expiresAt ?? '');
  const { action, act } = useAction<string>();
  const attempt = (name: string, failure: string, work: () => Promise<string>) => () =>
    act(name, () => work().then(onDone, sayFailure(failure)));
  const numberOf = (text: string) => {
    const number = Math.floor(readAmount(text));
    if (!(number > 0)) throw new UserActionError('Enter a whole number greater than zero.');
    return number;
  };
  const holder = {
    businessId: branch.businessId,
    branchId: branch.branchId,
    customerId: customer.id,
    customerName: customer.customerName,
  };
  const givePoints = attempt('points', 'Points not added', async () => {
    const delta = numberOf(points);
    await adjustValue({ ...holder, kind: 'points' }, delta, 'Manual points adjustment');
    return correctionText('points', delta);
  });
  const punch = (card: CustomerCard, direction: 1 | -1) =>
    attempt(`punch${direction}`, 'Punch not updated', async () => {
      const delta = direction * numberOf(punches);
      const note = delta > 0 ? 'Manual punch added by staff' : 'Manual punch correction by staff';
      await adjustValue(card, delta, note);
      return correctionText('punch', delta);
    });
  const saveExpiry = (card: CustomerCard) =>
    attempt('expiry', 'Expiry not saved', async () => {
      await setCardExpiry(card, expiry ?? card.expiresAt ?? '');
      return 'Membership expiry updated.';
    });
  const button = (name: string, label: string, onPress: () => void, disabled = false) => (
    <KitButton
      tone="secondary"
      label={label}
      busy={action === name}
      disabled={disabled || action !== null}
      onPress={onPress}
      style={styles.button}
    />
  );
  return (
    <KitSectionCard title="Card adjustments">
      <View style={atoms.gapMd}>
        <AppText muted variant="caption">
          Staff corrections are recorded. Normal punches are awarded after a paid POS sale.
        </AppText>
        {mayGive ? (
          <Line buttons={button('points', 'Add', givePoints)}>
            <TextField
              label="Add points"
              inputMode="numeric"
              selectTextOnFocus
              value={points}
              onChangeText={setPoints}
            />
          </Line>
        ) : (
          <AppText muted variant="caption">
            Points and stamps are given by hand by whoever sets up the cards.
          </AppText>
        )}
        {punchCard ? (
          <Line
            buttons={
              <>
                {mayGive ? button('punch1', '+ Add', punch(punchCard, 1)) : null}
                {button('punch-1', '− Remove', punch(punchCard, -1))}
              </>
            }
          >
            <TextField
              label="Edit punches"
              aria-label="Punch adjustment amount"
              inputMode="numeric"
              selectTextOnFocus
              value={punches}
              onChangeText={setPunches}
            />
          </Line>
        ) : isOffered('punch') ? (
          <AppText muted variant="caption">
            Punch controls appear after this customer is enrolled in a Punch Card program.
          </AppText>
        ) : null}
        {membership ? (
          <Line
            buttons={button(
              'expiry',
              'Save expiry',
              saveExpiry(membership),
              !(expiry ?? membership.expiresAt),
            )}
          >
            <DateInput
              label="Edit membership expiry date"
              allowClear={false}
              value={expiry ?? membership.expiresAt ?? ''}
              onChange={setExpiry}
            />
          </Line>
        ) : isOffered('membership') ? (
          <AppText muted variant="caption">
            Expiry controls appear after this customer is enrolled in a Membership program.
          </AppText>
        ) : null}
        {membership && isShorter && feeOf(membership.program, membership.plan) > 0 ? <FeeStaysNote /> : null}
      </View>
    </KitSectionCard>
  );
}

const styles = StyleSheet.create({
  line: { flexDirection: 'row', flexWrap: 'wrap', alignItems: 'flex-end', gap: 8 },
  field: { flexGrow: 1, flexBasis: 160, minWidth: 0 },
  button: { paddingHorizontal: 14 },
});
