import { usePageName } from '@/apps/korvel/components/shell/usePageName';
import { fillText } from '@/platform/values/filledText';
import { formatPeso } from '@/platform/values/money';
import { AppText } from '@/ui/AppText';

/** What was paid of an order that is called off stays in the drawer until its receipts are voided. */
export function PaidStays({ amount }: { amount: number }) {
  const nameOf = usePageName();
  if (!(amount > 0)) return null;
  return (
    <AppText>
      {fillText('{amount} was paid. Void its receipts under {page} to give it back.', {
        amount: formatPeso(amount),
        page: nameOf('/korvel/transactions'),
      })}
    </AppText>
  );
}
