import { sayFailure } from '@/apps/korvel/components/forms/sayFailure';
import { RecordsOf } from '@/apps/korvel/components/records/RecordsOf';
import { suppliers } from '@/apps/korvel/offline/purchasing/supplierRecords';
import { plainRecordService } from '@/apps/korvel/services/records/plainRecordService';
import { KitButton } from '@/ui/kit/KitButton';
import { useAction } from '@/ui/useAction';

const texts = {
  search: 'Search suppliers…',
  add: 'Add Supplier',
  adding: 'Enter the supplier details. Optional fields can be completed later.',
  empty: 'No suppliers yet.',
  emptyHint: 'Use + to add your first supplier.',
};

/** Whom the branch buys from. */
export function SuppliersTab() {
  const { action, act } = useAction<'deactivate'>(sayFailure('Supplier not saved'));
  return (
    <RecordsOf
      kind={suppliers}
      title="Suppliers"
      texts={texts}
      only={{ status: 'active' }}
      actions={({ businessId, branchId, id }, close) => (
        <KitButton
          compact
          tone="danger"
          label="Deactivate"
          busy={action !== null}
          onPress={() =>
            act('deactivate', async () => {
              await plainRecordService.save(suppliers, { businessId, branchId }, { status: 'inactive' }, id);
              close();
            })
          }
        />
      )}
    />
  );
}
