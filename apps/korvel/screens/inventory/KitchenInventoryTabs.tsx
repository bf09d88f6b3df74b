import { useState } from 'react';
import { VerticalIntegratedTabs } from '@/apps/korvel/screens/inventory/shell/VerticalIntegratedTabs';
import { MenuScreen } from '@/apps/korvel/screens/menu/MenuScreen';
import { InventoryShellScreen, type InventoryShellScreenProps } from './InventoryShellScreen';

/** A restaurant sells dishes and counts what they are made of. */
export function KitchenInventoryTabs(props: Omit<InventoryShellScreenProps, 'itemScope'>) {
  // The menu has a page of its own, which stands beside this one in the bar of a phone.
  const [tab, setTab] = useState(props.initialTab === 'menu' ? 'menu' : 'inventory');
  return (
    <VerticalIntegratedTabs
      subtitle="Sell finished menu items; stock ingredients and supplies separately"
      active={tab}
      onChange={setTab}
      tabs={[
        {
          key: 'inventory',
          label: 'Inventory · Supplies',
          content: <InventoryShellScreen {...props} itemScope="supplies" />,
        },
        { key: 'menu', label: 'Menu', content: <MenuScreen /> },
      ]}
    />
  );
}
