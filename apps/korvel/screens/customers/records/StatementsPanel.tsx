import { type ReactNode, useState } from 'react';
import { AccountRow } from '@/apps/korvel/components/lists/AccountRow';
import { RecordList } from '@/apps/korvel/components/lists/RecordList';
import type { RecordColumn } from '@/apps/korvel/components/lists/recordColumns';
import { useRecordPages } from '@/apps/korvel/components/lists/useRecordPages';
import { useCan } from '@/apps/korvel/components/session/useCan';
import type { Customer } from '@/apps/korvel/offline/customers/types';
import { quotationRights } from '@/apps/korvel/offline/orders/quotations/quotationRights';
import type { BranchScope } from '@/apps/korvel/offline/store/storeRegistry';
import { priceColumn } from '@/apps/korvel/services/printing/exportTable';
import {
  type ListedStatement,
  plenboReportingRepository,
} from '@/apps/korvel/services/quotations/receivables/plenboReportingRepository';
import { dayText } from '@/platform/values/businessDate';
import { colors } from '@/ui/tokens';
import { GenerateStatement } from './GenerateStatement';
import { StatementDetail } from './StatementDetail';

const STATES = {
  generated: { label: 'Generated', color: colors.textMuted },
  acknowledged: { label: 'Acknowledged', color: '#0B7A43' },
  cancelled: { label: 'Cancelled', color: '#B91C1C' },
} as const;

const COLUMNS: ReadonlyArray<RecordColumn<ListedStatement>> = [
  { title: 'Number', value: ({ statementNumber }) => statementNumber },
  { title: 'From', value: ({ periodStart }) => periodStart },
  { title: 'To', value: ({ periodEnd }) => periodEnd },
  { title: 'Status', value: ({ status }) => STATES[status].label, isWord: true },
  priceColumn('Closing balance', ({ closingBalance }) => closingBalance),
];

export interface StatementsPanelProps {
  branch: BranchScope;
  customer: Customer;
  header: ReactNode;
  /** A link asks for a new statement. */
  generates: boolean;
}

/** The statements of account that a customer was given. */
export function StatementsPanel({ branch, customer, header, generates }: StatementsPanelProps) {
  const mayGenerate = useCan(quotationRights.collect);
  const [isMaking, setMaking] = useState(generates);
  const [shown, setShown] = useState<string>();
  const found = useRecordPages<ListedStatement>({
    of: [branch, customer.id],
    domains: ['documents'],
    page: (after, limit) =>
      plenboReportingRepository.searchStatements({ ...branch, customerId: customer.id, after, limit }),
  });
  return (
    <>
      <RecordList
        found={found}
        columns={COLUMNS}
        isNeverTable
        card={(statement) => (
          <AccountRow
            name={statement.statementNumber}
            detail={`${dayText(statement.periodStart)} – ${dayText(statement.periodEnd)}`}
            amount={statement.closingBalance}
            state={STATES[statement.status]}
          />
        )}
        onOpen={({ id }) => setShown(id)}
        empty={{
          title: 'No statement was made yet.',
          subtitle: 'It lists what was charged and paid, and what is still owed.',
        }}
        header={header}
        acts={mayGenerate ? [{ label: 'Generate Billing Statement', onPress: () => setMaking(true) }] : []}
      />
      {isMaking && mayGenerate ? (
        <GenerateStatement
          customer={customer}
          onClose={() => setMaking(false)}
          onMade={({ id }) => {
            setMaking(false);
            setShown(id);
          }}
        />
      ) : null}
      {shown ? (
        // Whatever was typed or signed for one is never seen beside another.
        <StatementDetail key={shown} branch={branch} id={shown} onClose={() => setShown(undefined)} />
      ) : null}
    </>
  );
}
