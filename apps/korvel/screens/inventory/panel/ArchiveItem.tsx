import { StyleSheet } from 'react-native';
import type { InventoryRow } from '@/apps/korvel/offline/inventory/records';
import { archiveItem } from '@/apps/korvel/services/inventory/quickEdits';
import { sanitizeError } from '@/apps/korvel/services/support/userFacingErrors';
import { confirm, notify } from '@/platform/device/dialogs';
import { fillText } from '@/platform/values/filledText';
import { KitButton } from '@/ui/kit/KitButton';
import { colors } from '@/ui/tokens';
import { useAction } from '@/ui/useAction';

/** Takes an item off the shelf. It can be sold again from the archived products. */
export function ArchiveItem({ item, onArchived }: { item: InventoryRow; onArchived: () => void }) {
  const { action, act } = useAction<'archive'>();
  const archive = () =>
    act('archive', async () => {
      const agreed = await confirm({
        title: 'Archive product?',
        message: fillText('"{name}" will be hidden from the POS but not deleted.', { name: item.name }),
        confirmLabel: 'Archive',
        destructive: true,
      });
      if (!agreed) return;
      try {
        await archiveItem(item);
        onArchived();
      } catch (error) {
        await notify('Could not archive product.', sanitizeError(error));
      }
    });
  return (
    <KitButton
      compact
      tone="quiet"
      accent={colors.danger}
      label="Archive"
      busy={action !== null}
      onPress={archive}
      style={styles.start}
    />
  );
}

const styles = StyleSheet.create({ start: { alignSelf: 'flex-start' } });
