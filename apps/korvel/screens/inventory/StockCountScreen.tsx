import ClipboardList from 'lucide-react-native/icons/clipboard-list';
import { use, useState } from 'react';
import { sayFailure } from '@/apps/korvel/components/forms/sayFailure';
import { startStockCount } from '@/apps/korvel/components/inventory/startStockCount';
import { RecordList } from '@/apps/korvel/components/lists/RecordList';
import type { RecordColumn } from '@/apps/korvel/components/lists/recordColumns';
import { useRecordPages } from '@/apps/korvel/components/lists/useRecordPages';
import { saleTimeText } from '@/apps/korvel/components/pos/saleTimeText';
import { KorvelShell } from '@/apps/korvel/components/shell/KorvelShell';
import { useLoaded } from '@/apps/korvel/components/sync/useLoaded';
import { useBusinessWorkspace } from '@/apps/korvel/components/workspace/BusinessWorkspaceProvider';
import { type StockCount, stockCounts } from '@/apps/korvel/offline/inventory/stockCountRecords';
import { stockCountService } from '@/apps/korvel/services/inventory/stockCountService';
import { useBackStep } from '@/platform/page/backSteps';
import { ScreenShownContext } from '@/ui/context/screenShown';
import { KitStatusChip } from '@/ui/kit/KitStatusChip';
import { useAction } from '@/ui/useAction';
import { countStatusMeta } from './count/countWords';
import { OpenedCount } from './count/OpenedCount';

const columns: ReadonlyArray<RecordColumn<StockCount>> = [
  { title: 'Stock count', value: ({ countNumber }) => countNumber, share: 2 },
  {
    title: 'Date',
    value: ({ createdAt }) => createdAt,
    text: ({ createdAt }) => saleTimeText(createdAt).join(' · '),
    share: 2,
  },
  {
    title: 'Status',
    value: ({ status }) => countStatusMeta[status].label,
    isWord: true,
    draw: ({ status }) => <KitStatusChip {...countStatusMeta[status]} />,
    inCard: 'chip',
  },
];

/** Counting the shelves. Every number is kept as it is typed: a count goes on after a restart, or on another device. */
export function StockCountScreen({ countId }: { countId?: string }) {
  const { businessId, branchId } = useBusinessWorkspace();
  const scope = { businessId, branchId };
  const [openedId, setOpenedId] = useState(countId);
  const { act } = useAction<'create'>(sayFailure('This was not saved.'));
  const found = useRecordPages({
    of: scope,
    domains: ['stock_counts'],
    page: (after, limit) => stockCountService.page(scope, { after, limit }),
    count: () => stockCounts.count(scope),
  });
  const { value: opened } = useLoaded({
    of: openedId,
    domains: ['stock_counts'],
    load: async () => (openedId ? stockCountService.get(scope, openedId) : undefined),
  });

  const isShown = use(ScreenShownContext);
  // A count that a link has opened has no list before it.
  useBackStep(isShown && openedId !== undefined && openedId !== countId, () => setOpenedId(undefined));

  const create = () =>
    act('create', async () => {
      setOpenedId(await startStockCount(scope));
    });

  return (
    <KorvelShell
      subtitle="Count actual stock and submit differences for review."
      fillHeight
      showHeader
      learnModuleId="inventory"
    >
      {opened ? (
        <OpenedCount key={opened.id} count={opened} onLeave={() => setOpenedId(undefined)} />
      ) : (
        <RecordList
          found={found}
          columns={columns}
          onOpen={({ id }) => setOpenedId(id)}
          empty={{
            title: 'No stock counts yet.',
            subtitle: 'Count while the shop is open: sales in between are taken into account.',
          }}
          acts={[
            {
              label: 'New stock count',
              icon: ClipboardList,
              onPress: create,
              guidedTarget: 'stock-count:new',
            },
          ]}
        />
      )}
    </KorvelShell>
  );
}
