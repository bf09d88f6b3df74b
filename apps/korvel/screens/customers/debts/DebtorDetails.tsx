import { DetailsFrame } from '@/apps/korvel/components/lists/DetailsFrame';
import { useLoaded } from '@/apps/korvel/components/sync/useLoaded';
import type { BranchScope } from '@/apps/korvel/offline/store/storeRegistry';
import { owedBy } from '@/apps/korvel/services/customers/customerDebts';
import type { Debtor } from '@/apps/korvel/services/customers/debtors';
import { utangDebtPart } from '@/apps/korvel/services/customers/utangDebtPart';
import { OwedSum } from './OwedSum';

interface CustomerSumProps {
  branch: BranchScope;
  customerId: string;
  /** Their utang is shown already: nothing more is said of who owes that alone. */
  isBesideUtang?: boolean;
}

/** What a customer owes by now, where it is not at hand. */
export function CustomerSum({ branch, customerId, isBesideUtang = false }: CustomerSumProps) {
  const { businessId, branchId } = branch;
  const { value: owed } = useLoaded({
    of: { businessId, branchId, customerId },
    domains: ['credit', 'operations'],
    load: async () => (await owedBy({ businessId, branchId }, [customerId])).get(customerId) ?? null,
  });
  const isKnown = isBesideUtang && owed?.debts.every(({ part }) => part === utangDebtPart);
  return owed && !isKnown ? (
    <OwedSum branch={branch} customerId={customerId} owed={owed} onUtang={isBesideUtang ? null : undefined} />
  ) : null;
}

interface DebtorDetailsProps {
  branch: BranchScope;
  debtor: Debtor;
  /** Beside the list that it was opened from. */
  isBeside: boolean;
  onClose: () => void;
}

/** Shows what somebody owes who has never bought on utang. */
export const DebtorDetails = ({ branch, debtor, isBeside, onClose }: DebtorDetailsProps) => (
  <DetailsFrame
    isBeside={isBeside}
    isShort
    title={debtor.customerName}
    subtitle={debtor.customerPhone}
    onClose={onClose}
  >
    <CustomerSum branch={branch} customerId={debtor.customerId} />
  </DetailsFrame>
);
