import { useState } from 'react';
import { ProductsScreen } from '@/apps/korvel/screens/catalog/ProductsScreen';
import { VerticalIntegratedTabs } from '@/apps/korvel/screens/inventory/shell/VerticalIntegratedTabs';
import { InventoryShellScreen, type InventoryShellScreenProps } from './InventoryShellScreen';

/** A restaurant sells dishes and counts what they are made of. */
export function KitchenInventoryTabs(props: Omit<InventoryShellScreenProps, 'itemScope'>) {
  const { role, initialTab, opensNew } = props;
  const [tab, setTab] = useState(initialTab === 'inventory' || opensNew ? 'inventory' : 'menu');
  return (
    <VerticalIntegratedTabs
      role={role}
      subtitle="Sell finished menu items; stock ingredients and supplies separately"
      active={tab}
      onChange={setTab}
      tabs={[
        // Stand-in: dishes are products among others until menus and their recipes have a screen.
        { key: 'menu', label: 'Menu', content: <ProductsScreen role={role} /> },
        {
          key: 'inventory',
          label: 'Inventory · Supplies',
          content: <InventoryShellScreen {...props} itemScope="supplies" />,
        },
      ]}
    />
  );
}
