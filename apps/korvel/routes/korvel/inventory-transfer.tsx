import { useLocalSearchParams } from 'expo-router';
import { TransfersScreen } from '@/apps/korvel/screens/inventory/transfers/TransfersScreen';

export default function KorvelInventoryTransferRoute() {
  const { open } = useLocalSearchParams<{ open?: string }>();
  const opens = open === 'transfer' || open === 'request' ? open : undefined;
  return <TransfersScreen key={open} opens={opens} />;
}
