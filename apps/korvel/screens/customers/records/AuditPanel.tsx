import type { ReactNode } from 'react';
import { RecordList } from '@/apps/korvel/components/lists/RecordList';
import type { RecordColumn } from '@/apps/korvel/components/lists/recordColumns';
import { useRecordPages } from '@/apps/korvel/components/lists/useRecordPages';
import type { BranchScope } from '@/apps/korvel/offline/store/storeRegistry';
import type { CustomerDeed } from '@/apps/korvel/services/quotations/receivables/customerHistory';
import { customerAudit } from '@/apps/korvel/services/quotations/receivables/customerHistory';
import { dayText, philippineMinute } from '@/platform/values/businessDate';
import { clockText } from '@/platform/values/timeTexts';
import { KitListRow } from '@/ui/kit/KitListRow';
import { useVisibleText } from '@/ui/language/useVisibleText';
import { wordsOf } from './recordWords';

const COLUMNS: ReadonlyArray<RecordColumn<CustomerDeed>> = [
  { title: 'Time', value: ({ createdAt }) => philippineMinute(createdAt) },
  { title: 'What happened', value: ({ action }) => wordsOf(action) },
  { title: 'Number', value: ({ documentNumber }) => documentNumber },
  { title: 'Who', value: ({ actorName }) => actorName },
  { title: 'Reason', value: ({ reason }) => reason },
];

export interface AuditPanelProps {
  branch: BranchScope;
  customerId: string;
  header: ReactNode;
}

/** Who did what with a customer's papers and debts. Nobody can change it. */
export function AuditPanel({ branch, customerId, header }: AuditPanelProps) {
  const say = useVisibleText();
  const found = useRecordPages<CustomerDeed>({
    of: [branch, customerId],
    domains: ['operations', 'documents'],
    page: (after, limit) => customerAudit(branch, customerId, { after, limit }),
  });
  return (
    <RecordList
      found={found}
      columns={COLUMNS}
      isNeverTable
      groupOf={({ createdAt }) => ({ title: dayText(createdAt) })}
      card={({ action, documentNumber, createdAt, actorName, reason }) => (
        <KitListRow
          last
          translate={false}
          title={say(wordsOf(action))}
          subtitle={[documentNumber, clockText(createdAt), actorName ?? say('This device')]
            .filter(Boolean)
            .join(' · ')}
          meta={reason}
        />
      )}
      empty={{ title: 'Nothing has happened with this customer’s papers yet.' }}
      exported={{ fileName: 'customer-audit', title: 'Audit Log' }}
      header={header}
    />
  );
}
