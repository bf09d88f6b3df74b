import type { ReactNode } from 'react';
import { StyleSheet, View } from 'react-native';
import type { BranchScope } from '@/apps/korvel/offline/store/storeRegistry';
import { CustomerRecords } from '@/apps/korvel/screens/customers/records/CustomerRecords';
import { PapersPanel } from '@/apps/korvel/screens/customers/records/PapersPanel';
import { QuotesLedgerScreen } from '@/apps/korvel/screens/quotations/register/QuotesLedgerScreen';
import { atoms } from '@/ui/atoms';
import { spacing } from '@/ui/tokens';

/** The tabs of a trade that quotes on paper, beside its figures. */
export const PAPER_TABS = [
  { key: 'statements', label: 'Billing Statements' },
  { key: 'history', label: 'Transaction History' },
  { key: 'quotations', label: 'Quotation Register' },
  { key: 'documents', label: 'Documents' },
] as const;

export type PaperTab = (typeof PAPER_TABS)[number]['key'];

/** The parameters of a link to this page. */
export type PaperLink = Partial<Record<'tab' | 'customerId' | 'action', string>>;

const ALSO: Readonly<Record<string, PaperTab>> = {
  'transaction-history': 'history',
  'quotation-register': 'quotations',
};

export const paperTabOf = (tab = ''): PaperTab | undefined =>
  ALSO[tab] ?? PAPER_TABS.find(({ key }) => key === tab)?.key;

export interface PaperReportsProps {
  branch: BranchScope;
  tab: PaperTab;
  header: ReactNode;
  link: PaperLink;
}

export function PaperReports({ branch, tab, header, link }: PaperReportsProps) {
  if (tab === 'documents') return <PapersPanel branch={branch} header={header} />;
  if (tab === 'quotations') {
    return (
      <View style={atoms.fill}>
        <View style={styles.tabs}>{header}</View>
        <QuotesLedgerScreen />
      </View>
    );
  }
  return (
    <CustomerRecords
      branch={branch}
      header={header}
      initialTab={tab === 'history' ? 'Transaction History' : 'Statements'}
      customerId={link.customerId}
      generates={link.action === 'generate'}
    />
  );
}

const styles = StyleSheet.create({ tabs: { paddingHorizontal: spacing.md, paddingTop: spacing.md } });
