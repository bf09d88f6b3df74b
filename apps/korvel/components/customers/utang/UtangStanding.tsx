import { useLoaded } from '@/apps/korvel/components/sync/useLoaded';
import type { BranchScope } from '@/apps/korvel/offline/store/storeRegistry';
import { creditService } from '@/apps/korvel/services/customers/creditService';
import { fillText } from '@/platform/values/filledText';
import { formatPeso, roundMoney } from '@/platform/values/money';
import { AppText } from '@/ui/AppText';
import { moduleColors } from '@/ui/tokens';

/** What a customer owes already, before more is added: a sale beyond the limit is refused. */
export function UtangStanding({ customerId, ...branch }: BranchScope & { customerId: string }) {
  const { value: account } = useLoaded({
    of: [branch, customerId],
    domains: ['credit'],
    load: () => creditService.accountOf(branch, customerId),
  });
  if (!account) return null;
  const { balance, creditLimit } = account;
  const left = roundMoney(creditLimit - balance);
  return (
    <AppText style={{ color: left > 0 ? undefined : moduleColors.credit.dark }}>
      {left > 0
        ? fillText('Owes {balance}. Can still take {left}.', {
            balance: formatPeso(balance),
            left: formatPeso(left),
          })
        : fillText('Owes {balance}: the limit is reached. The owner can raise it under Credit / Utang.', {
            balance: formatPeso(balance),
          })}
    </AppText>
  );
}
