import Download from 'lucide-react-native/icons/download';
import Upload from 'lucide-react-native/icons/upload';
import { useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { useSaidAction } from '@/apps/korvel/components/forms/useSaidAction';
import { FileReviewModal } from '@/apps/korvel/components/imports/FileReviewModal';
import { Outcome } from '@/apps/korvel/components/settings/SettingRows';
import type { BranchScope } from '@/apps/korvel/offline/store/storeRegistry';
import { readTables, TABLE_FILE_TYPES } from '@/apps/korvel/services/imports/readTables';
import { goodsImport } from '@/apps/korvel/services/inventory/csv/goodsImport';
import { buildInventoryTemplateCsv } from '@/apps/korvel/services/inventory/csv/inventoryCsvTemplate';
import {
  type InventoryCsvPreview,
  parseInventoryCsv,
} from '@/apps/korvel/services/inventory/csv/parseInventoryCsv';
import { exportCsvText } from '@/apps/korvel/services/printing/tableExports';
import { notify } from '@/platform/device/dialogs';
import { pickFile } from '@/platform/storage/pickFile';
import { fillText } from '@/platform/values/filledText';
import { AppText } from '@/ui/AppText';
import { atoms } from '@/ui/atoms';
import { KeyboardSafeFormModal } from '@/ui/forms/KeyboardSafeFormModal';
import { KitButton } from '@/ui/kit/KitButton';
import { colors } from '@/ui/tokens';

export interface InventoryCsvImportModalProps {
  scope: BranchScope;
  onClose: () => void;
}

/** Many products at once, from a spreadsheet. */
export function InventoryCsvImportModal({ scope, onClose }: InventoryCsvImportModalProps) {
  const [file, setFile] = useState<{ name: string; preview: InventoryCsvPreview }>();
  const { action, act, failure } = useSaidAction<'template' | 'choose'>();

  const choose = () =>
    act('choose', async () => {
      const picked = await pickFile(TABLE_FILE_TYPES);
      if (!picked) return;
      const preview = parseInventoryCsv(readTables(picked.name, picked.bytes));
      setFile({ name: picked.name, preview });
    });

  if (file) {
    return (
      <FileReviewModal
        title="Import your inventory"
        fileName={file.name}
        open={() => goodsImport(scope, { name: file.name, mustBeWhole: true }, file.preview)}
        onSaved={({ added: created, updated }) => {
          onClose();
          return notify(
            'Inventory import complete',
            fillText('New products: {created}. Updated: {updated}.', { created, updated }),
          );
        }}
        onClose={() => setFile(undefined)}
      />
    );
  }
  return (
    <KeyboardSafeFormModal
      visible
      title="Import your inventory"
      subtitle="Download the template, fill in your products, then upload the completed CSV."
      preferredHeight="content"
      onClose={onClose}
      maxWidth={620}
    >
      <View style={atoms.wrap}>
        <KitButton
          tone="secondary"
          label="Download CSV template"
          icon={<Download size={18} color={colors.brand} />}
          busy={action === 'template'}
          disabled={action !== null}
          onPress={() =>
            act('template', () => exportCsvText('korvel-inventory-template', buildInventoryTemplateCsv()))
          }
          style={styles.button}
        />
        <KitButton
          label="Choose completed CSV"
          icon={<Upload size={18} color={colors.textOnBrand} />}
          busy={action === 'choose'}
          disabled={action !== null}
          onPress={choose}
          style={styles.button}
        />
      </View>
      <AppText muted variant="caption">
        Excel files work, too. Only product_name is required. A column that you leave out changes nothing. An
        empty cell empties the field; price, stock, unit and codes stay as they are.
      </AppText>
      <Outcome text={failure} isGood={false} />
    </KeyboardSafeFormModal>
  );
}

const styles = StyleSheet.create({ button: { flexGrow: 1, flexBasis: 220 } });
