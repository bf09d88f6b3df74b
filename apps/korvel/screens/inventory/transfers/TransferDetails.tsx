import { useState } from 'react';
import { useVerifiedKorvelSession } from '@/apps/korvel/components/session/KorvelAccessProvider';
import { useLoaded } from '@/apps/korvel/components/sync/useLoaded';
import { shortTransferNumber } from '@/apps/korvel/offline/inventory/transfers/shortTransferNumber';
import { inventoryTransfers } from '@/apps/korvel/offline/inventory/transfers/transferRecords';
import { isPending, statusOf } from '@/apps/korvel/offline/inventory/transfers/transferStatus';
import type { BranchScope } from '@/apps/korvel/offline/store/storeRegistry';
import { KeyboardSafeFormModal } from '@/ui/forms/KeyboardSafeFormModal';
import { KitEmptyState } from '@/ui/kit/KitEmptyState';
import { LoadingSpinner } from '@/ui/lists/LoadingSpinner';
import { InventoryTransitAnimation } from './InventoryTransitAnimation';
import { OpenedTransfer } from './OpenedTransfer';
import type { TransitMode } from './transitDrawings';

export interface TransferDetailsProps {
  /** The branch whose inbox it was found in. */
  scope: BranchScope;
  id: string;
  /** Called with what has just become of it, if something has. */
  onClose: (news?: string) => void;
}

/** One transfer, and whatever this branch can do about it now. */
export function TransferDetails({ scope, id, onClose }: TransferDetailsProps) {
  const session = useVerifiedKorvelSession();
  /** The comment that is not posted yet. It outlives the steps below. */
  const [comment, setComment] = useState('');
  const [transit, setTransit] = useState<{ mode: TransitMode; route: string; news: string }>();
  const found = useLoaded({
    of: [scope.businessId, id],
    domains: ['inventory'],
    load: async () => ({ transfer: await inventoryTransfers.get({ businessId: scope.businessId }, id) }),
  });
  const transfer = found.value?.transfer;
  if (transit) {
    const { news, ...drive } = transit;
    return <InventoryTransitAnimation {...drive} onFinished={() => onClose(news)} />;
  }
  if (transfer && session) {
    return (
      <OpenedTransfer
        // Quantities that were typed belonged to another step.
        key={isPending(statusOf(transfer)) ? 'pending' : statusOf(transfer)}
        transfer={transfer}
        scope={scope}
        session={session}
        comment={comment}
        onComment={setComment}
        onClose={() => onClose()}
        onMoved={(mode, news) =>
          setTransit({ mode, news, route: `${transfer.sourceBranchName} → ${transfer.targetBranchName}` })
        }
      />
    );
  }
  return (
    <KeyboardSafeFormModal
      visible
      title="Transfer Details"
      subtitle={shortTransferNumber({ id })}
      preferredHeight="content"
      onClose={() => onClose()}
    >
      {found.state === 'loading' ? <LoadingSpinner /> : <KitEmptyState title="Transfer was not found." />}
    </KeyboardSafeFormModal>
  );
}
