import { nameOf } from '@/apps/korvel/components/orders/rowNames';
import { useCan } from '@/apps/korvel/components/session/useCan';
import { pushRoute } from '@/apps/korvel/components/shell/openRoute';
import { useScreenPath, useScreenRoute } from '@/apps/korvel/components/shell/useScreenPath';
import { useLoaded } from '@/apps/korvel/components/sync/useLoaded';
import { useBusinessWorkspace } from '@/apps/korvel/components/workspace/BusinessWorkspaceProvider';
import { openBills } from '@/apps/korvel/services/editions/shopMenu';
import { listOverpaid, listOverpaidHere } from '@/apps/korvel/services/orders/rows/orderRows';
import { fillText, joined } from '@/platform/values/filledText';
import { formatPeso } from '@/platform/values/money';
import { KitButton } from '@/ui/kit/KitButton';
import { useVisibleText } from '@/ui/language/useVisibleText';
import { BannerStrip } from './BannerStrip';

/**
 * Two tills took money for the same bill, neither hearing of the other. Both say so at once, whoever works there and wherever they stand:
 * the guests may still be at the table. Whoever answers for the cash hears of it on Home.
 */
export function OverpaidBanner() {
  const { businessId, branchId } = useBusinessWorkspace();
  const isHome = useScreenPath() === '/korvel/dashboard';
  const answers = useCan('remittance.approve');
  const isAll = isHome && answers;
  // The list of bills says so itself, with what to do.
  const isTold = useScreenRoute().includes('workspace=tables');
  const say = useVisibleText();
  const { value: rows = [] } = useLoaded({
    of: businessId && !isTold ? { businessId, branchId, isAll } : undefined,
    domains: ['operations'],
    load: () => (isAll ? listOverpaid : listOverpaidHere)({ businessId, branchId }),
  });
  if (rows.length === 0) return null;
  const amount = formatPeso(rows.reduce((sum, { overpaid }) => sum + overpaid, 0));
  return (
    <BannerStrip
      title={fillText('{amount} more came in than was due', { amount })}
      detail={rows.map((row) => joined(nameOf(row, say), row.number)).join(', ')}
    >
      <KitButton compact label="Look" onPress={() => pushRoute(openBills)} />
    </BannerStrip>
  );
}
