import { useLocalSearchParams } from 'expo-router';
import { useKorvelRole } from '@/apps/korvel/components/session/useKorvelRole';
import { TransfersScreen } from '@/apps/korvel/screens/inventory/transfers/TransfersScreen';

export default function KorvelInventoryTransferRoute() {
  const { open } = useLocalSearchParams<{ open?: string }>();
  const opens = open === 'transfer' || open === 'request' ? open : undefined;
  return <TransfersScreen key={open} role={useKorvelRole()} opens={opens} />;
}
