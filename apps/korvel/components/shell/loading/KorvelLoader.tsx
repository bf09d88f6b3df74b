import { useEffect, useState } from 'react';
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

/** What is read within this time leaves no picture that is gone again at once. */
const PATIENCE_MS = 300;

/** Keeps the place of what is read, and shows the page's picture there once that takes a while. */
export function KorvelLoader({ module = 'generic' }: { module?: KorvelLoaderModule }) {
  const [isLong, setLong] = useState(false);
  useEffect(() => {
    const timer = setTimeout(() => setLong(true), PATIENCE_MS);
    return () => clearTimeout(timer);
  }, []);
  if (!isLong) return <View style={styles.place} />;
  return (
    <View style={[styles.place, styles.area]}>
      <KorvelDreamyLoader route={moduleRoutes[module]} showLabel={false} />
    </View>
  );
}

const styles = StyleSheet.create({
  place: { flex: 1, minHeight: 360 },
  area: {
    overflow: 'hidden',
    borderRadius: radii.xl,
    backgroundColor: businessBackground,
  },
});
