import { useRouter } from 'expo-router';
import Barcode from 'lucide-react-native/icons/barcode';
import Camera from 'lucide-react-native/icons/camera';
import ClipboardList from 'lucide-react-native/icons/clipboard-list';
import FileInput from 'lucide-react-native/icons/file-input';
import FileText from 'lucide-react-native/icons/file-text';
import Sparkles from 'lucide-react-native/icons/sparkles';
import Trash2 from 'lucide-react-native/icons/trash-2';
import Truck from 'lucide-react-native/icons/truck';
import { useLearnChoice } from '@/apps/korvel/components/learning/useLearnChoice';
import { useCan } from '@/apps/korvel/components/session/useCan';
import { useLoaded } from '@/apps/korvel/components/sync/useLoaded';
import { useBusinessWorkspace } from '@/apps/korvel/components/workspace/BusinessWorkspaceProvider';
import { countLocalProducts } from '@/apps/korvel/offline/catalog/catalogSearch';
import { inventoryRepository } from '@/apps/korvel/offline/inventory/inventoryRepository';
import { fillMissingCodes } from '@/apps/korvel/services/inventory/fillMissingCodes';
import { sanitizeError } from '@/apps/korvel/services/support/userFacingErrors';
import { confirm, notify } from '@/platform/device/dialogs';
import { fillText } from '@/platform/values/filledText';
import { ChoiceMenu } from '@/ui/lists/ChoiceMenu';
import { colors } from '@/ui/tokens';

export type StockTool = 'import' | 'AM' | 'PM' | 'reset';

export interface StockMenuProps {
  visible: boolean;
  /**
   * The items that are selected in the list: they get the codes that they lack. Without any, whatever lacks
   * one does.
   */
  selected: ReadonlySet<string>;
  /** Told in a sentence what was done. */
  onNews: (news: string) => void;
  onClose: () => void;
  onOpen: (tool: StockTool) => void;
  /** Leads to the goods that shops like this one sell. */
  onPickGoods: () => void;
}

/** Offers what concerns the stock as a whole, as far as somebody may do it. */
export function StockMenu({ visible, selected, onNews, onClose, onOpen, onPickGoods }: StockMenuProps) {
  const router = useRouter();
  const mayAdjust = useCan('inventory.adjust');
  const mayAdd = useCan('products.create');
  const mayCount = useCan('stock_count.manage');
  const mayDelete = useCan('products.archive');
  const mayEdit = useCan('products.edit');
  const { businessId, branchId, vertical } = useBusinessWorkspace();
  const scope = { businessId, branchId };
  const missing = useLoaded({
    of: visible && mayEdit ? scope : undefined,
    domains: ['products'],
    load: () => countLocalProducts({ ...scope, photo: 'missing' }),
  });
  const icon = (Icon: typeof Truck, color: string = colors.brand) => <Icon size={20} color={color} />;
  // The menu closes first: what opens next lies over the screen, too.
  const go = (work: () => void) => () => {
    onClose();
    work();
  };
  async function fillCodes() {
    try {
      const isChosen = selected.size > 0;
      const ids = isChosen ? [...selected] : await inventoryRepository.ids({ ...scope, barcode: 'without' });
      const agreed =
        isChosen ||
        (ids.length > 0 &&
          (await confirm({
            title: 'Generate missing barcodes?',
            message: fillText('Without a barcode: {count}. Each gets one of your own, for its label.', {
              count: ids.length,
            }),
            confirmLabel: 'Generate',
          })));
      if (ids.length === 0) onNews('Every product has a barcode.');
      if (!agreed) return;
      onNews(fillText('Got new codes: {count}', { count: await fillMissingCodes(scope, ids) }));
    } catch (error) {
      await notify('Barcode not generated', sanitizeError(error));
    }
  }
  const learn = useLearnChoice('inventory');
  const choices = [
    ...(mayAdd
      ? [{ key: 'starter', label: 'Starter shelf', icon: icon(Sparkles), onPress: go(onPickGoods) }]
      : []),
    {
      key: 'transfers',
      label: 'Transfers between branches',
      icon: icon(Truck),
      onPress: go(() => router.push('/korvel/inventory-transfer')),
    },
    ...(mayCount
      ? [
          {
            key: 'count',
            label: 'Stock Count',
            icon: icon(ClipboardList),
            onPress: go(() => router.push('/korvel/stock-count')),
          },
        ]
      : []),
    ...(mayAdjust && mayAdd
      ? [
          {
            key: 'import',
            label: 'Import inventory CSV',
            icon: icon(FileInput),
            onPress: go(() => onOpen('import')),
          },
        ]
      : []),
    ...(mayEdit
      ? [
          {
            key: 'codes',
            label: 'Generate missing barcodes',
            icon: icon(Barcode),
            onPress: go(() => void fillCodes()),
          },
          {
            key: 'photos',
            label: fillText(vertical.missingPhotos ?? 'Bulk inventory photos ({count} missing)', {
              count: missing.value ?? '…',
            }),
            icon: icon(Camera),
            onPress: go(() => router.push('/korvel/products?photoManager=1&photoScope=ingredients')),
          },
        ]
      : []),
    {
      key: 'AM',
      label: 'AM Inventory Report · A4',
      icon: icon(FileText),
      onPress: go(() => onOpen('AM')),
    },
    {
      key: 'PM',
      label: 'PM Inventory Report · A4',
      icon: icon(FileText),
      onPress: go(() => onOpen('PM')),
    },
    ...learn.inMenu,
    ...(mayAdjust && mayDelete
      ? [
          {
            key: 'reset',
            label: 'Reset Inventory',
            icon: icon(Trash2, colors.danger),
            onPress: go(() => onOpen('reset')),
          },
        ]
      : []),
  ];
  return (
    <ChoiceMenu
      visible={visible}
      title="Inventory"
      closeName="Close inventory actions"
      choices={choices}
      onClose={onClose}
    />
  );
}
