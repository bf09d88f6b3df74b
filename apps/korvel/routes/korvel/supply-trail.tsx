import { useLocalSearchParams } from 'expo-router';
import { SupplyTrailScreen } from '@/apps/korvel/screens/supplies/SupplyTrailScreen';

export default function SupplyTrailRoute() {
  const asked = useLocalSearchParams<{ tab?: string; action?: string; status?: string }>();
  return <SupplyTrailScreen key={[asked.tab, asked.action, asked.status].join()} {...asked} />;
}
