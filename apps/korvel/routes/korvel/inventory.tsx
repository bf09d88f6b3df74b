import { useLocalSearchParams } from 'expo-router';
import { useKorvelRole } from '@/apps/korvel/components/session/useKorvelRole';
import { InventoryShellScreen } from '@/apps/korvel/screens/inventory/InventoryShellScreen';

export default function KorvelInventoryRoute() {
  const { tab, openAdd } = useLocalSearchParams<{ tab?: string; openAdd?: string }>();
  return (
    <InventoryShellScreen
      key={`${tab}:${openAdd}`}
      role={useKorvelRole()}
      initialTab={tab}
      opensNew={openAdd === '1'}
    />
  );
}
