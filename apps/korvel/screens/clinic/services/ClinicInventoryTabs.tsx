import { useState } from 'react';
import {
  InventoryShellScreen,
  type InventoryShellScreenProps,
} from '@/apps/korvel/screens/inventory/InventoryShellScreen';
import { VerticalIntegratedTabs } from '@/apps/korvel/screens/inventory/shell/VerticalIntegratedTabs';
import { ClinicServicesScreen } from './ClinicServicesScreen';

/** Shows what a clinic uses up, and what it does. */
export function ClinicInventoryTabs(props: Omit<InventoryShellScreenProps, 'itemScope'>) {
  const { initialTab } = props;
  const [tab, setTab] = useState(initialTab === 'services' ? 'services' : 'supplies');
  return (
    <VerticalIntegratedTabs
      title="Clinic Inventory"
      subtitle="Medical supplies and connected services"
      active={tab}
      onChange={setTab}
      tabs={[
        {
          key: 'supplies',
          label: 'Medical Supplies',
          content: <InventoryShellScreen {...props} initialTab={undefined} />,
        },
        { key: 'services', label: 'Services', content: <ClinicServicesScreen /> },
      ]}
    />
  );
}
