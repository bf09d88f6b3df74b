import { useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { KorvelShell } from '@/apps/korvel/components/shell/KorvelShell';
import { NotAvailableCard } from '@/apps/korvel/components/shell/NotAvailableCard';
import type { KorvelRole } from '@/apps/korvel/offline/session/records';
import { purchaseOrdersPage } from '@/apps/korvel/services/purchasing/purchaseOrdersPage';
import { NotebookTabs } from '@/ui/kit/NotebookTabs';
import { sizing, spacing } from '@/ui/tokens';
import { SuppliersTab } from './SuppliersTab';

const TABS = [
  { key: 'suppliers', label: 'Suppliers' },
  { key: 'all', label: 'Orders' },
];

/** What the branch buys, and from whom. */
export function PurchaseOrdersScreen({ role }: { role: KorvelRole }) {
  const [tab, setTab] = useState('suppliers');
  const { title } = purchaseOrdersPage;
  return (
    <KorvelShell role={role} title={title} fillHeight showHeader>
      <View style={styles.tabs}>
        <NotebookTabs items={TABS} active={tab} onChange={setTab} connectToNext={false} />
      </View>
      {tab === 'suppliers' ? (
        <SuppliersTab />
      ) : (
        <View style={styles.card}>
          <NotAvailableCard
            title={title}
            text="Until then, receive deliveries in your inventory: open a product and press Receive."
          />
        </View>
      )}
    </KorvelShell>
  );
}

const column = { width: '100%', maxWidth: sizing.contentMaxWidth, alignSelf: 'center' } as const;
const styles = StyleSheet.create({
  tabs: { ...column, paddingHorizontal: spacing.md, paddingTop: spacing.md },
  card: { ...column, padding: spacing.md },
});
