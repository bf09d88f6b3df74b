import { useState } from 'react';
import { View } from 'react-native';
import { RecordList } from '@/apps/korvel/components/lists/RecordList';
import { useRecordPages } from '@/apps/korvel/components/lists/useRecordPages';
import { useBusinessWorkspace } from '@/apps/korvel/components/workspace/BusinessWorkspaceProvider';
import type { PlenboJobOrder } from '@/apps/korvel/offline/orders/quotations/readPaper';
import { JobOrderCard } from '@/apps/korvel/screens/quotations/lifecycle/JobOrderCard';
import { QuotationLifecycleModal } from '@/apps/korvel/screens/quotations/lifecycle/QuotationLifecycleModal';
import { plenboLifecycleRepository } from '@/apps/korvel/services/quotations/plenboLifecycleRepository';
import { atoms } from '@/ui/atoms';

/** Lists what the workshop has to do, and what it has done. */
export function JobOrdersList() {
  const { businessId, branchId } = useBusinessWorkspace();
  const branch = { businessId, branchId };
  const [openId, setOpenId] = useState<string>();
  const found = useRecordPages<PlenboJobOrder>({
    of: branch,
    domains: ['operations'],
    page: (after, limit) => plenboLifecycleRepository.searchJobOrders({ ...branch, after, limit }),
  });
  return (
    <View style={atoms.fill}>
      <RecordList
        found={found}
        isNeverTable
        columns={[
          { title: 'Job order', value: ({ jobOrderNumber }) => jobOrderNumber },
          { title: 'Customer', value: ({ customerName = '' }) => customerName },
          { title: 'Status', value: ({ status }) => status.replaceAll('_', ' ') },
          { title: 'Total', value: ({ totalAmount }) => totalAmount, isNumber: true },
        ]}
        card={(job) => (
          <View style={atoms.fill}>
            <JobOrderCard job={job} onOpen={() => setOpenId(job.sourceQuotationId)} />
          </View>
        )}
        exported={{ fileName: 'job-orders', title: 'Job orders' }}
        empty={{
          title: 'No job orders yet.',
          subtitle: 'An accepted quotation becomes one, all of it or a part.',
        }}
      />
      {openId ? (
        <QuotationLifecycleModal branch={branch} quotationId={openId} onClose={() => setOpenId(undefined)} />
      ) : null}
    </View>
  );
}
