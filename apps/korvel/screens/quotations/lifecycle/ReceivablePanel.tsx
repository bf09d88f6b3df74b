import { useState } from 'react';
import { ReceivableSettlementModal } from '@/apps/korvel/components/quotations/ReceivableSettlementModal';
import { useCan } from '@/apps/korvel/components/session/useCan';
import { quotationRights } from '@/apps/korvel/offline/orders/quotations/quotationRights';
import { plenboAccountingRepository } from '@/apps/korvel/services/quotations/receivables/plenboAccountingRepository';
import { dayText } from '@/platform/values/businessDate';
import { formatPeso } from '@/platform/values/money';
import { KitButton } from '@/ui/kit/KitButton';
import { FactList } from '@/ui/lists/FactList';
import { Panel } from './Panel';
import type { PanelProps } from './panelProps';

const ACCEPTED = ['accepted', 'converted', 'partially_converted'];

/** Shows what the customer owes for the quotation. */
export function ReceivablePanel({ lifecycle, busy, run }: PanelProps) {
  const { draft, receivable } = lifecycle;
  const mayCollect = useCan(quotationRights.collect);
  const [isSettling, setSettling] = useState(false);
  // Work that was set back let it go: nothing is left but what was paid.
  if (!receivable || (receivable.originalAmount === 0 && receivable.toGiveBack === 0)) {
    return ACCEPTED.includes(draft.status) && mayCollect ? (
      <Panel title="Accounts receivable" startsOpen={false}>
        <KitButton
          tone="secondary"
          label="Create the receivable now"
          busy={busy === 'link'}
          disabled={busy !== null}
          onPress={() =>
            run('link', async () => [
              (await plenboAccountingRepository.linkQuotationReceivable(draft)).message,
            ])
          }
        />
      </Panel>
    ) : null;
  }
  const { receivableNumber, originalAmount, remainingBalance, dueDate, toGiveBack } = receivable;
  return (
    <Panel title="Accounts receivable">
      <FactList
        facts={[
          ['Number', receivableNumber],
          ['Amount', formatPeso(originalAmount)],
          ['Balance', formatPeso(remainingBalance)],
          ['To give back', toGiveBack > 0 ? formatPeso(toGiveBack) : undefined],
          ['Due', dueDate && dayText(dueDate)],
        ]}
      />
      {remainingBalance > 0 && mayCollect ? (
        <KitButton label="Settle AR" onPress={() => setSettling(true)} />
      ) : null}
      {toGiveBack > 0 && mayCollect ? (
        <KitButton label="It was given back" onPress={() => setSettling(true)} />
      ) : null}
      {isSettling ? (
        <ReceivableSettlementModal receivable={receivable} onClose={() => setSettling(false)} />
      ) : null}
    </Panel>
  );
}
