import { useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { useCan } from '@/apps/korvel/components/session/useCan';
import { OwnerPinPrompt } from '@/apps/korvel/components/settings/OwnerPinPrompt';
import { usePageName } from '@/apps/korvel/components/shell/usePageName';
import { useLoaded } from '@/apps/korvel/components/sync/useLoaded';
import type { BranchScope } from '@/apps/korvel/offline/store/storeRegistry';
import { type DebtStanding, overLimitAtTill } from '@/apps/korvel/services/customers/creditRules';
import { creditService } from '@/apps/korvel/services/customers/creditService';
import { hasVoidPin } from '@/apps/korvel/services/settings/voidPinService';
import { classifyUserFacingError } from '@/apps/korvel/services/support/userFacingErrors';
import { notify } from '@/platform/device/dialogs';
import { fillText } from '@/platform/values/filledText';
import { formatPeso, readAmount, roundMoney, writeAmount } from '@/platform/values/money';
import { AppText } from '@/ui/AppText';
import { atoms } from '@/ui/atoms';
import { MoneyField } from '@/ui/forms/MoneyField';
import { KitButton } from '@/ui/kit/KitButton';
import { useVisibleText } from '@/ui/language/useVisibleText';
import { spacing } from '@/ui/tokens';
import { useAction } from '@/ui/useAction';

interface UtangStandingProps {
  branch: BranchScope;
  customer: { id: string; customerName: string };
  standing: DebtStanding;
  /** The amount that is about to be added. */
  amount: number;
}

function standingText({ balance, creditLimit, isKnown, isOpen }: DebtStanding, amount: number): string {
  const limit = isOpen && !isKnown ? Math.max(creditLimit, amount) : creditLimit;
  const left = roundMoney(Math.max(0, limit - balance));
  if (balance <= 0) return fillText('Can owe up to {limit}.', { limit: formatPeso(left) });
  return fillText('Owes {balance}. Can still take {left}.', {
    balance: formatPeso(balance),
    left: formatPeso(left),
  });
}

/**
 * Shows what a customer owes already, before more is added, and the way past the limit for whoever may open
 * it.
 */
export function UtangStanding(props: UtangStandingProps) {
  const { standing, amount } = props;
  const needed = roundMoney(standing.balance + amount);
  return (
    <View style={atoms.gapSm}>
      <AppText>{standingText(standing, amount)}</AppText>
      {overLimitAtTill(standing, amount) ? <RaiseLimit key={needed} {...props} needed={needed} /> : null}
    </View>
  );
}

function RaiseLimit({ branch, customer, needed }: UtangStandingProps & { needed: number }) {
  const say = useVisibleText();
  const nameOf = usePageName();
  const maySetLimit = useCan('credit.edit');
  const { value: hasPin = false } = useLoaded({ of: branch, domains: [], load: () => hasVoidPin(branch) });
  const [typed, setTyped] = useState(writeAmount(needed));
  const [asksPin, setAsksPin] = useState(false);
  const { action, act } = useAction<'raise'>();
  const limit = readAmount(typed);
  const allow = (pin?: string) =>
    creditService.allowUtang({ ...branch, customerId: customer.id }, limit, pin);
  if (!maySetLimit && !hasPin) {
    return (
      <AppText>
        {fillText('The owner can raise it under {page}.', { page: nameOf('/korvel/credit') })}
      </AppText>
    );
  }
  const raise = () =>
    act('raise', async () => {
      if (!maySetLimit) return setAsksPin(true);
      try {
        await allow();
      } catch (failure) {
        const { title, message } = classifyUserFacingError(failure, 'The limit was not raised');
        await notify(title, message);
      }
    });
  return (
    <View style={styles.row}>
      <View style={atoms.fill}>
        <MoneyField label="Most that may be owed" value={typed} onChangeText={setTyped} />
      </View>
      <KitButton
        tone="secondary"
        label="Raise the limit"
        busy={action !== null}
        disabled={!(limit >= needed)}
        onPress={raise}
      />
      {asksPin ? (
        <OwnerPinPrompt
          title="Owner Authorization"
          text={say(
            fillText('Enter the Owner PIN to let {name} owe {limit}.', {
              name: customer.customerName,
              limit: formatPeso(limit),
            }),
          )}
          verify={allow}
          onAuthorized={() => setAsksPin(false)}
          onCancel={() => setAsksPin(false)}
        />
      ) : null}
    </View>
  );
}

const styles = StyleSheet.create({
  row: { flexDirection: 'row', alignItems: 'flex-end', gap: spacing.sm },
});
