import { StyleSheet, View } from 'react-native';
import { businessBackground } from '@/apps/korvel/services/shell/businessBackground';
import { radii } from '@/ui/tokens';
import { KorvelDreamyLoader } from './KorvelDreamyLoader';

const moduleRoutes = {
  pos: '/korvel/pos',
  transactions: '/korvel/transactions',
  inventory: '/korvel/inventory',
  customers: '/korvel/customers',
  reports: '/korvel/reports',
  payroll: '/korvel/payroll',
  attendance: '/korvel/attendance',
  bills: '/korvel/bills',
  expenses: '/korvel/expenses',
  cash: '/korvel/cash',
  credit: '/korvel/credit',
  purchase_order: '/korvel/purchase-orders',
  suppliers: '/korvel/purchase-orders',
  settings: '/korvel/settings',
  generic: '/korvel/dashboard',
} as const;

export type KorvelLoaderModule = keyof typeof moduleRoutes;

export function KorvelLoader({ module = 'generic' }: { module?: KorvelLoaderModule }) {
  return (
    <View style={styles.area}>
      <KorvelDreamyLoader route={moduleRoutes[module]} showLabel={false} />
    </View>
  );
}

const styles = StyleSheet.create({
  area: {
    flex: 1,
    minHeight: 360,
    overflow: 'hidden',
    borderRadius: radii.xl,
    backgroundColor: businessBackground,
  },
});
