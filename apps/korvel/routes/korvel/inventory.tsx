import { useLocalSearchParams } from 'expo-router';
import { useBusinessWorkspace } from '@/apps/korvel/components/workspace/BusinessWorkspaceProvider';
import { ClinicInventoryTabs } from '@/apps/korvel/screens/clinic/services/ClinicInventoryTabs';
import { InventoryShellScreen } from '@/apps/korvel/screens/inventory/InventoryShellScreen';
import { KitchenInventoryTabs } from '@/apps/korvel/screens/inventory/KitchenInventoryTabs';

export default function KorvelInventoryRoute() {
  const { tab, openAdd, show } = useLocalSearchParams<{ tab?: string; openAdd?: string; show?: string }>();
  const { vertical } = useBusinessWorkspace();
  const Screen = vertical.hasPatients
    ? ClinicInventoryTabs
    : vertical.food?.countsSuppliesApart
      ? KitchenInventoryTabs
      : InventoryShellScreen;
  return (
    <Screen
      key={`${tab}:${openAdd}:${show}`}
      initialTab={tab}
      initialShown={show}
      opensNew={openAdd === '1'}
    />
  );
}
