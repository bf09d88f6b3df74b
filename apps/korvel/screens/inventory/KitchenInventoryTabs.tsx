import { useState } from 'react';
import { VerticalIntegratedTabs } from '@/apps/korvel/screens/inventory/shell/VerticalIntegratedTabs';
import { MenuScreen } from '@/apps/korvel/screens/menu/MenuScreen';
import { InventoryShellScreen, type InventoryShellScreenProps } from './InventoryShellScreen';

/** A restaurant sells dishes and counts what they are made of. */
export function KitchenInventoryTabs(props: Omit<InventoryShellScreenProps, 'itemScope'>) {
  const { initialTab, opensNew } = props;
  const opensStock = initialTab === 'inventory' || initialTab === 'stock' || opensNew;
  const [tab, setTab] = useState(opensStock ? 'inventory' : 'menu');
  return (
    <VerticalIntegratedTabs
      subtitle="Sell finished menu items; stock ingredients and supplies separately"
      active={tab}
      onChange={setTab}
      tabs={[
        { key: 'menu', label: 'Menu', content: <MenuScreen /> },
        {
          key: 'inventory',
          label: 'Inventory · Supplies',
          content: <InventoryShellScreen {...props} itemScope="supplies" />,
        },
      ]}
    />
  );
}
