import { useLocalSearchParams } from 'expo-router';
import { lazy, Suspense } from 'react';
import { WhenAdmitted } from '@/apps/korvel/components/session/WhenAdmitted';
import { showsOrders } from '@/apps/korvel/components/shell/openTill';
import { useBusinessWorkspace } from '@/apps/korvel/components/workspace/BusinessWorkspaceProvider';
import { PosShellScreen } from '@/apps/korvel/screens/pos/PosShellScreen';
import { readShelfEarly } from '@/apps/korvel/services/pos/tillShelf';
import { readCashierEarly } from '@/apps/korvel/services/session/cashierOnReceipts';
import { LoadingSpinner } from '@/ui/lists/LoadingSpinner';

/** The till opens without the lists of orders, which share its address. */
const OrdersScreen = lazy(async () => ({
  default: (await import('@/apps/korvel/screens/orders/OrdersScreen')).OrdersScreen,
}));

const QuotingTill = lazy(async () => ({
  default: (await import('@/apps/korvel/screens/quotations/QuotingTill')).QuotingTill,
}));

// This code is here because somebody opens the till.
readShelfEarly();
readCashierEarly();

export default function KorvelPosRoute() {
  const { quotesOnPaper } = useBusinessWorkspace().vertical;
  const asked = useLocalSearchParams<{ parkedTab?: string; workspace?: string; statement?: string }>();
  const { parkedTab, statement } = asked;
  return showsOrders(asked) ? (
    <Suspense fallback={<LoadingSpinner />}>
      <OrdersScreen key={parkedTab} initialTab={parkedTab} opensStatement={statement === '1'} />
    </Suspense>
  ) : quotesOnPaper ? (
    <Suspense fallback={<LoadingSpinner />}>
      <QuotingTill />
    </Suspense>
  ) : (
    <WhenAdmitted>
      <PosShellScreen />
    </WhenAdmitted>
  );
}
