import { type ReactNode, useState } from 'react';
import { StyleSheet, useWindowDimensions, View } from 'react-native';
import { RecordList } from '@/apps/korvel/components/lists/RecordList';
import type { RecordColumn } from '@/apps/korvel/components/lists/recordColumns';
import { useRecordPages } from '@/apps/korvel/components/lists/useRecordPages';
import { beginQuotation } from '@/apps/korvel/components/quotations/beginQuotation';
import { useCan } from '@/apps/korvel/components/session/useCan';
import { useLoaded } from '@/apps/korvel/components/sync/useLoaded';
import type { Customer } from '@/apps/korvel/offline/customers/types';
import { quotationRights } from '@/apps/korvel/offline/orders/quotations/quotationRights';
import type { BranchScope } from '@/apps/korvel/offline/store/storeRegistry';
import { ReceivablesTab } from '@/apps/korvel/screens/customers/receivables/ReceivablesTab';
import { listCustomers } from '@/apps/korvel/services/customers/customerLists';
import { customerService } from '@/apps/korvel/services/customers/customerService';
import { customerSummary } from '@/apps/korvel/services/quotations/receivables/customerHistory';
import { formatPeso } from '@/platform/values/money';
import { AppText } from '@/ui/AppText';
import { atoms } from '@/ui/atoms';
import { KitButton } from '@/ui/kit/KitButton';
import { KitListRow } from '@/ui/kit/KitListRow';
import { KitNameMark } from '@/ui/kit/KitNameMark';
import { KitSectionCard } from '@/ui/kit/KitSectionCard';
import { KitStatGrid } from '@/ui/kit/KitStatGrid';
import { NotebookTabs } from '@/ui/kit/NotebookTabs';
import { breakpoints, fontSize, fontWeight, spacing } from '@/ui/tokens';
import { AuditPanel } from './AuditPanel';
import { HistoryPanel } from './HistoryPanel';
import { PapersPanel } from './PapersPanel';
import { StatementsPanel } from './StatementsPanel';

const AUDIT_LOG = 'Audit Log';

const TABS: ReadonlyArray<readonly [label: string, documentType?: string]> = [
  ['Accounts Receivable'],
  ['Statements'],
  ['Transaction History'],
  ['Quotations', 'quotation'],
  ['Job Orders', 'job_order'],
  ['Payments', 'payment'],
  ['Documents'],
  [AUDIT_LOG],
];

const PEOPLE: ReadonlyArray<RecordColumn<Customer>> = [
  { title: 'Name', value: ({ customerName }) => customerName },
  { title: 'Phone', value: ({ phone }) => phone },
];

export interface CustomerRecordsProps {
  branch: BranchScope;
  header: ReactNode;
  /** A tab's label. */
  initialTab: string;
  /** The customer whom a link names. Whoever is chosen here afterwards stays chosen. */
  customerId?: string;
  /** A link asks for a statement. */
  generates?: boolean;
}

/** All that a branch has on paper with one customer. */
export function CustomerRecords({ branch, header, initialTab, ...link }: CustomerRecordsProps) {
  const [customerId, setCustomerId] = useState(link.customerId);
  const [query, setQuery] = useState('');
  const { value: customer } = useLoaded({
    of: customerId,
    domains: ['customers'],
    load: () => customerService.getCustomer(customerId ?? ''),
  });
  const found = useRecordPages<Customer>({
    of: customerId ? undefined : branch,
    by: query,
    domains: ['customers'],
    page: async (_, limit) => ({
      records: await listCustomers({ ...branch, query, limit }),
      next: null,
    }),
  });
  if (customerId && customer) {
    return (
      <RecordsOfOne
        key={`${customerId}:${initialTab}`}
        branch={branch}
        customer={customer}
        header={header}
        initialTab={initialTab}
        generates={link.generates ?? false}
        onLeave={() => setCustomerId(undefined)}
      />
    );
  }
  return (
    <RecordList
      found={found}
      columns={PEOPLE}
      isNeverTable
      card={({ customerName, phone, email }) => (
        <KitListRow
          last
          translate={false}
          icon={<KitNameMark name={customerName} size={40} />}
          title={customerName}
          subtitle={phone || email}
        />
      )}
      onOpen={({ id }) => setCustomerId(id)}
      empty={{ title: query ? 'No matching customer.' : 'Nobody is on file yet.' }}
      header={
        <>
          {header}
          <AppText role="heading" style={styles.heading}>
            Choose a customer
          </AppText>
        </>
      }
      filters={{
        fields: [{ name: 'query', label: 'Search and select a customer', kind: 'text' }],
        values: { query },
        onChange: (next) => setQuery(next.query),
      }}
    />
  );
}

interface RecordsOfOneProps {
  branch: BranchScope;
  customer: Customer;
  header: ReactNode;
  initialTab: string;
  generates: boolean;
  onLeave: () => void;
}

function RecordsOfOne({ branch, customer, header, initialTab, generates, onLeave }: RecordsOfOneProps) {
  const mayWrite = useCan(quotationRights.write);
  const maySeeReports = useCan('reports.view');
  const isWide = useWindowDimensions().width >= breakpoints.mobile;
  const tabs = TABS.filter(([label]) => maySeeReports || label !== AUDIT_LOG);
  const [chosen, setTab] = useState(initialTab);
  const [tab = '', documentType] = tabs.find(([label]) => label === chosen) ?? tabs[0] ?? [];
  const { id: customerId, customerName, phone, email } = customer;
  const { value: sums } = useLoaded({
    of: [branch, customerId],
    domains: ['operations', 'documents'],
    load: () => customerSummary(branch, customerId),
  });
  const peso = (amount: number | undefined) => (amount === undefined ? '…' : formatPeso(amount));
  const { openReceivables = 0, overdueBalance = 0 } = sums ?? {};
  const counts: Readonly<Record<string, number | undefined>> = {
    Quotations: sums?.quotationCount,
    'Job Orders': sums?.jobOrderCount,
    Statements: sums?.statementCount,
    Documents: sums?.documentCount,
  };
  const goTo = (label: string) => () => setTab(label);
  const stats = [
    {
      label: 'Total receivable',
      value: peso(sums?.openReceivables),
      color: '#0B7A43',
      onPress: goTo('Accounts Receivable'),
    },
    {
      label: 'Overdue',
      value: peso(sums?.overdueBalance),
      color: '#B91C1C',
      onPress: goTo('Accounts Receivable'),
    },
    {
      label: 'Not yet due',
      value: peso(sums && Math.max(0, openReceivables - overdueBalance)),
      color: '#9A5200',
      onPress: goTo('Accounts Receivable'),
    },
    { label: 'Total paid', value: peso(sums?.totalPaid), color: '#1D4FC7', onPress: goTo('Payments') },
  ];
  const quote = mayWrite ? (
    <KitButton
      compact
      tone="secondary"
      label="New quotation"
      onPress={() => void beginQuotation(customerId)}
    />
  ) : null;
  const above = (
    <>
      {header}
      <KitSectionCard>
        <View style={atoms.gapSm}>
          <View style={styles.person}>
            <KitNameMark name={customerName} size={44} />
            <View style={atoms.words}>
              <AppText role="heading" translate={false} style={styles.name}>
                {customerName}
              </AppText>
              <AppText translate={false} muted>
                {[phone, email].filter(Boolean).join(' · ')}
              </AppText>
            </View>
            <KitButton compact tone="quiet" label="Change" onPress={onLeave} />
            {isWide ? quote : null}
          </View>
          {isWide ? null : quote}
        </View>
      </KitSectionCard>
      {isWide ? (
        <KitStatGrid stats={stats} />
      ) : (
        <>
          <KitStatGrid stats={stats.slice(0, 2)} />
          <KitStatGrid stats={stats.slice(2)} />
        </>
      )}
      <NotebookTabs
        connectToNext={false}
        items={tabs.map(([label]) => ({ key: label, label, badge: counts[label] }))}
        active={tab}
        onChange={setTab}
      />
    </>
  );
  switch (tab) {
    case '':
      return null;
    case 'Accounts Receivable':
      return <ReceivablesTab hasSums branch={branch} header={above} customerId={customerId} />;
    case 'Statements':
      return <StatementsPanel branch={branch} customer={customer} header={above} generates={generates} />;
    case 'Documents':
      return <PapersPanel branch={branch} customerId={customerId} header={above} />;
    case 'Audit Log':
      return <AuditPanel branch={branch} customerId={customerId} header={above} />;
    default:
      return (
        <HistoryPanel
          key={tab}
          branch={branch}
          customer={customer}
          header={above}
          documentType={documentType}
        />
      );
  }
}

const styles = StyleSheet.create({
  heading: { fontSize: fontSize.title, fontWeight: fontWeight.bold },
  person: { flexDirection: 'row', alignItems: 'center', flexWrap: 'wrap', gap: spacing.md },
  name: { fontSize: 18, lineHeight: 24, fontWeight: fontWeight.bold },
});
