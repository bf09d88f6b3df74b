import { Redirect } from 'expo-router';
import type { ComponentType } from 'react';
import { KorvelShell } from '@/apps/korvel/components/shell/KorvelShell';
import { useBusinessWorkspace } from '@/apps/korvel/components/workspace/BusinessWorkspaceProvider';
import { FitnessOperationsScreen } from '@/apps/korvel/screens/fitness/FitnessOperationsScreen';
import { HardwareOperationsScreen } from '@/apps/korvel/screens/hardware/HardwareOperationsScreen';
import { LaundryOperationsScreen } from '@/apps/korvel/screens/laundry/LaundryOperationsScreen';
import { QuotationsScreen } from '@/apps/korvel/screens/quotations/QuotationsScreen';
import type { DailyWork } from '@/apps/korvel/services/editions/edition';
import { openBills } from '@/apps/korvel/services/editions/shopMenu';
import { KitEmptyState } from '@/ui/kit/KitEmptyState';
import { KitSectionCard } from '@/ui/kit/KitSectionCard';

const SCREENS: Readonly<Record<DailyWork, ComponentType>> = {
  laundry: LaundryOperationsScreen,
  gym: FitnessOperationsScreen,
  quotations: HardwareOperationsScreen,
  papers: QuotationsScreen,
};

/** Opens what a trade's people look at all day, where that is not the till. */
export function VerticalOperationsScreen() {
  const { vertical } = useBusinessWorkspace();
  const Screen = vertical.dailyWork && SCREENS[vertical.dailyWork];
  if (Screen) return <Screen />;
  if (vertical.food) return <Redirect href={openBills} />;
  return (
    <KorvelShell
      title="Daily workspace"
      subtitle="Use the dedicated POS, inventory, and workflow links for this business"
    >
      <KitSectionCard>
        <KitEmptyState
          title="This business uses dedicated workspaces"
          subtitle={
            vertical.hasPatients
              ? 'Use Clinic Checkout, Patients, Appointments & Queue, Services & Providers, and Consumables Inventory.'
              : 'Use Retail POS and Inventory from the sidebar.'
          }
        />
      </KitSectionCard>
    </KorvelShell>
  );
}
