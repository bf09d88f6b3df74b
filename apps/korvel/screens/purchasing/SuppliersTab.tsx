import { RemovalButton } from '@/apps/korvel/components/forms/RemovalButton';
import { RecordsOf } from '@/apps/korvel/components/records/RecordsOf';
import { suppliers } from '@/apps/korvel/offline/purchasing/supplierRecords';
import { plainRecordService } from '@/apps/korvel/services/records/plainRecordService';
import { fillText } from '@/platform/values/filledText';

const texts = {
  search: 'Search suppliers…',
  add: 'Add Supplier',
  adding: 'Enter the supplier details. Optional fields can be completed later.',
  empty: 'No suppliers yet.',
  emptyHint: 'Use + to add your first supplier.',
};

/** Whom the branch buys from. */
export function SuppliersTab() {
  return (
    <RecordsOf
      kind={suppliers}
      title="Suppliers"
      texts={texts}
      only={{ status: 'active' }}
      actions={({ businessId, branchId, id, name }, close) => (
        <RemovalButton
          label="Deactivate"
          title={fillText('Deactivate {name}?', { name })}
          message="Nothing more is ordered from them. Their orders and bills stay."
          failedTitle="Supplier not saved"
          remove={() =>
            plainRecordService.save(suppliers, { businessId, branchId }, { status: 'inactive' }, id)
          }
          onRemoved={close}
        />
      )}
    />
  );
}
