import Package from 'lucide-react-native/icons/package';
import ReceiptText from 'lucide-react-native/icons/receipt-text';
import Users from 'lucide-react-native/icons/users';
import Wallet from 'lucide-react-native/icons/wallet';
import { StyleSheet, View } from 'react-native';
import { AppText } from '@/ui/AppText';
import { atoms } from '@/ui/atoms';
import type { LineIcon } from '@/ui/icons/lineIcons';
import { KitSectionCard } from '@/ui/kit/KitSectionCard';
import { Tappable } from '@/ui/Tappable';
import { fontWeight, radii, spacing } from '@/ui/tokens';
import type { ReportTabKey, ReportTabProps } from './reportTabs';

const QUICK: ReadonlyArray<{
  tab: ReportTabKey;
  label: string;
  icon: LineIcon;
  color: string;
  soft: string;
}> = [
  { tab: 'sales', label: 'Sales Summary', icon: ReceiptText, color: '#6D28D9', soft: '#F1EBFE' },
  { tab: 'inventory', label: 'Product Performance', icon: Package, color: '#16A34A', soft: '#E8FBEF' },
  { tab: 'expenses', label: 'Expense Report', icon: Wallet, color: '#C2470A', soft: '#FFF1E6' },
  { tab: 'customers', label: 'Customer Summary', icon: Users, color: '#0F8B85', soft: '#E6F7F5' },
];

/** Tabs that lie outside a phone's edge, one tap away. The one that is open isn't among them. */
export function QuickReports({ onTab, opened }: Pick<ReportTabProps, 'onTab'> & { opened?: ReportTabKey }) {
  return (
    <KitSectionCard title="Quick Reports" subtitle="Jump straight to a report view.">
      <View style={styles.tiles}>
        {QUICK.filter(({ tab }) => tab !== opened).map(({ tab, label, icon: Icon, color, soft }) => (
          <Tappable key={tab} onPress={() => onTab(tab)} hoveredStyle={atoms.softer} style={styles.tile}>
            <View style={[styles.icon, { backgroundColor: soft }]}>
              <Icon size={20} color={color} />
            </View>
            <AppText numberOfLines={2} style={styles.label}>
              {label}
            </AppText>
          </Tappable>
        ))}
      </View>
    </KitSectionCard>
  );
}

const styles = StyleSheet.create({
  tiles: { flexDirection: 'row', gap: spacing.xs },
  tile: {
    flex: 1,
    minWidth: 0,
    minHeight: 76,
    alignItems: 'center',
    gap: 6,
    paddingHorizontal: 2,
    paddingVertical: 6,
    borderRadius: radii.md,
  },
  icon: { width: 38, height: 38, alignItems: 'center', justifyContent: 'center', borderRadius: radii.md },
  label: { fontSize: 11, lineHeight: 15, fontWeight: fontWeight.bold, textAlign: 'center' },
});
