import { FigureCards } from '@/apps/korvel/components/reports/FigureCard';
import { useBusinessWorkspace } from '@/apps/korvel/components/workspace/BusinessWorkspaceProvider';
import { customersTable, loyaltyTable, membershipsTable } from '@/apps/korvel/services/reports/reportTables';
import { fillText } from '@/platform/values/filledText';
import { KitSectionCard } from '@/ui/kit/KitSectionCard';
import { countText, unlessNone } from './figureTexts';
import { NothingYet } from './NothingYet';
import type { ReportTabProps } from './reportTabs';

export function CustomersTab({ branch, period, report, onOpen }: ReportTabProps) {
  const { customers, loyalty, membership } = report;
  const { customerSingular, customerPlural } = useBusinessWorkspace().vertical;
  if (customers?.totalCustomers === 0) {
    return (
      <NothingYet
        title={`No ${customerPlural} yet.`}
        route="/korvel/customers?add=1"
        label="Add the first customer"
      />
    );
  }
  return (
    <>
      <KitSectionCard title="Customer summary">
        <FigureCards
          figures={[
            {
              label: `Total ${customerPlural}`,
              value: countText(customers?.totalCustomers),
              onPress: () => onOpen(customersTable(branch)),
            },
            { label: 'New', value: countText(customers?.newCustomers) },
            {
              label: 'Returning',
              value: countText(customers?.repeatCustomers),
              hint: 'Collected points more than once',
            },
            { label: 'Archived', value: countText(customers?.archivedCustomers) },
          ]}
        />
      </KitSectionCard>
      <KitSectionCard title="Loyalty summary">
        <FigureCards
          figures={[
            {
              label: 'Active points',
              value: countText(loyalty?.activePointBalance),
              hint:
                loyalty &&
                (loyalty.customerCount === 1
                  ? `With 1 ${customerSingular}`
                  : fillText(`With {count} ${customerPlural}`, { count: loyalty.customerCount })),
            },
            {
              label: 'Earned',
              value: countText(loyalty?.pointsEarned),
              onPress: () => onOpen(loyaltyTable(branch, period)),
            },
            {
              label: 'Redeemed',
              value: countText(loyalty?.pointsRedeemed),
              onPress: () => onOpen(loyaltyTable(branch, period)),
            },
            { label: 'Reversed', value: countText(loyalty?.pointsReversed) },
          ]}
        />
      </KitSectionCard>
      <KitSectionCard title="Member cards">
        <FigureCards
          figures={[
            {
              label: 'Active',
              value: countText(membership?.activeCount),
              onPress: () => onOpen(membershipsTable(branch)),
            },
            {
              label: 'Expiring soon',
              value: countText(membership?.expiringSoonCount),
              tone: unlessNone(membership?.expiringSoonCount, 'warning'),
            },
            { label: 'Expired', value: countText(membership?.expiredCount) },
            { label: 'Renewals', value: countText(membership?.renewalCount) },
            { label: 'Cancelled', value: countText(membership?.cancelledCount) },
          ]}
        />
      </KitSectionCard>
    </>
  );
}
