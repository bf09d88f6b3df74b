import { sentThrough } from '@/apps/korvel/components/sync/sentThrough';
import { useLoaded } from '@/apps/korvel/components/sync/useLoaded';
import type { Drawer } from '@/apps/korvel/offline/cash/drawerCashRecords';
import { type ListedMovement, listMovements } from '@/apps/korvel/services/cash/cashMovements';
import { timeText } from '@/apps/korvel/services/remittance/remittanceDocuments';
import { joined } from '@/platform/values/filledText';
import { formatPeso } from '@/platform/values/money';
import { sayName } from '@/platform/values/sayOnPaper';
import { KitListRow } from '@/ui/kit/KitListRow';
import { KitSectionCard } from '@/ui/kit/KitSectionCard';
import { useVisibleText } from '@/ui/language/useVisibleText';

interface CashListProps {
  title: string;
  movements: readonly ListedMovement[];
}

export function CashList({ title, movements }: CashListProps) {
  const say = useVisibleText();
  if (movements.length === 0) return null;
  return (
    <KitSectionCard title={title}>
      {movements.map(
        ({ id, sourceType, notes, label, createdAt, createdBy, madeBy, sentBy, amount }, index) => (
          <KitListRow
            key={id}
            translate={false}
            // A note on an expense or a payment says neither what it was for nor who paid.
            title={(sourceType === 'other' && notes) || sayName(label)}
            wraps
            subtitle={joined(timeText(createdAt), madeBy)}
            meta={madeBy ? undefined : say(sentThrough(sentBy, createdBy) ?? '')}
            right={formatPeso(amount)}
            last={index === movements.length - 1}
          />
        ),
      )}
    </KitSectionCard>
  );
}

/** Shows what went into a drawer and out of it beside the sales, until it is handed over. */
export function DrawerMovements({ businessId, branchId, posUnitId }: Drawer) {
  const drawer = { businessId, branchId, posUnitId };
  const { value } = useLoaded({ of: drawer, domains: ['cashbox'], load: () => listMovements(drawer) });
  if (!value) return null;
  return (
    <>
      <CashList title="Added to the drawer" movements={value.ins} />
      <CashList title="Taken from the drawer" movements={value.outs} />
    </>
  );
}
