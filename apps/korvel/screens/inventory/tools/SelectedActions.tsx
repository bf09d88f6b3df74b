import { useState } from 'react';
import type { Selection } from '@/apps/korvel/components/lists/useSelection';
import { useVerifiedKorvelSession } from '@/apps/korvel/components/session/KorvelAccessProvider';
import { useCan } from '@/apps/korvel/components/session/useCan';
import { useBusinessWorkspace } from '@/apps/korvel/components/workspace/BusinessWorkspaceProvider';
import { isCounted } from '@/apps/korvel/offline/inventory/countedGoods';
import { inventoryRepository } from '@/apps/korvel/offline/inventory/inventoryRepository';
import type { InventoryRow } from '@/apps/korvel/offline/inventory/types';
import type { BranchScope } from '@/apps/korvel/offline/store/storeRegistry';
import { InventoryTransferModal } from '@/apps/korvel/screens/inventory/transfers/InventoryTransferModal';
import { useTransferNews } from '@/apps/korvel/screens/inventory/transfers/useTransferNews';
import { deleteGoods } from '@/apps/korvel/services/inventory/deleteGoods';
import { isOwnerHere } from '@/apps/korvel/services/session/rights/isOwnerHere';
import { sanitizeError } from '@/apps/korvel/services/support/userFacingErrors';
import { confirm, notify } from '@/platform/device/dialogs';
import { fillText } from '@/platform/values/filledText';
import { KitButton } from '@/ui/kit/KitButton';
import { useAction } from '@/ui/useAction';
import { BulkEditForm } from './BulkEditForm';
import { usePrintedLabels } from './usePrintedLabels';

export interface SelectedActionsProps {
  scope: BranchScope;
  selection: Selection;
  hasStock: boolean;
  isMenu?: boolean;
  /** Told in a sentence what was done: the selection is gone then. */
  onNews?: (news: string) => void;
}

/** Offers what can be done with many items at once. */
export function SelectedActions({
  scope,
  selection,
  hasStock,
  isMenu = false,
  onNews,
}: SelectedActionsProps) {
  const mayEdit = useCan('products.edit');
  const mayAdjust = useCan('inventory.adjust');
  const { vertical } = useBusinessWorkspace();
  const role = useVerifiedKorvelSession()?.role;
  const isOwner = isOwnerHere(role);
  const mayDelete = useCan('products.archive') && (isOwner || !vertical.quotesOnPaper);
  const maySend = useCan('inventory.manage');
  const [sent, setSent] = useState<readonly InventoryRow[]>();
  const [isSent, setIsSent] = useState(false);
  const [isEditing, setIsEditing] = useState(false);
  const [deleted, setDeleted] = useState(0);
  const { action, act } = useAction<'labels' | 'delete' | 'send'>();
  const labels = usePrintedLabels(scope);
  const toldOf = useTransferNews();
  const ids = [...selection.ids];

  const send = () =>
    act('send', async () => {
      const items = await inventoryRepository.getMany(scope, ids);
      setSent(items.filter((item) => item.currentStock > 0 && isCounted(item)));
    });

  const deleteAll = () =>
    act('delete', async () => {
      const agreed = await confirm({
        title: 'Permanently delete selected items?',
        message: fillText(
          'To be deleted: {count}. They go from products, stock and its history, on every device. This cannot be undone.',
          { count: ids.length },
        ),
        confirmLabel: 'Delete Permanently',
        destructive: true,
      });
      if (!agreed) return;
      setDeleted(0);
      try {
        await deleteGoods(scope, await inventoryRepository.briefItems(scope, ids), setDeleted);
        selection.clear();
        onNews?.(fillText('Deleted: {count}', { count: ids.length }));
      } catch (error) {
        await notify('Items not deleted', sanitizeError(error));
      }
    });

  return (
    <>
      {mayEdit && mayAdjust ? <KitButton compact label="Change" onPress={() => setIsEditing(true)} /> : null}
      {maySend && hasStock && !isMenu ? (
        <KitButton compact tone="secondary" label="Send stock" busy={action === 'send'} onPress={send} />
      ) : null}
      <KitButton
        compact
        tone="secondary"
        label="Print labels"
        busy={action === 'labels'}
        onPress={() => act('labels', () => labels.printLabelsOf(ids))}
      />
      {mayDelete && mayAdjust ? (
        <KitButton
          compact
          tone="danger"
          label={
            action === 'delete' && deleted > 0
              ? fillText('{done} of {total}', { done: deleted, total: ids.length })
              : 'Delete'
          }
          busy={action === 'delete'}
          onPress={deleteAll}
        />
      ) : null}
      {sent ? (
        <InventoryTransferModal
          scope={scope}
          mode="transfer"
          selectedItems={sent}
          onTransferred={() => setIsSent(true)}
          onClose={() => {
            setSent(undefined);
            // Without a selection these actions are gone, and all that they have opened.
            if (!isSent) return;
            selection.clear();
            onNews?.(
              toldOf(
                'Transfer sent. Source stock was deducted; destination stock updates only after the recipient confirms actual receipt.',
              ),
            );
          }}
        />
      ) : null}
      {isEditing ? (
        <BulkEditForm
          scope={scope}
          ids={ids}
          hasStock={hasStock}
          isMenu={isMenu}
          onClose={() => setIsEditing(false)}
          onSaved={(count) => {
            setIsEditing(false);
            selection.clear();
            onNews?.(fillText('Updated in one batch: {count}', { count }));
          }}
        />
      ) : null}
      {labels.dialog}
    </>
  );
}
