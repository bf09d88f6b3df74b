import Download from 'lucide-react-native/icons/download';
import Upload from 'lucide-react-native/icons/upload';
import { useRef, useState } from 'react';
import { StyleSheet, View } from 'react-native';
import type { BranchScope } from '@/apps/korvel/offline/store/storeRegistry';
import {
  type InventoryCsvImportResult,
  importInventoryCsv,
} from '@/apps/korvel/services/inventory/csv/importInventoryCsv';
import { buildInventoryTemplateCsv } from '@/apps/korvel/services/inventory/csv/inventoryCsvTemplate';
import { checkInventoryCsv } from '@/apps/korvel/services/inventory/csv/matchInventoryRows';
import {
  type InventoryCsvPreview,
  type InventoryCsvRow,
  parseInventoryCsv,
} from '@/apps/korvel/services/inventory/csv/parseInventoryCsv';
import { exportCsvText } from '@/apps/korvel/services/printing/tableExports';
import { sanitizeError } from '@/apps/korvel/services/support/userFacingErrors';
import { notify } from '@/platform/device/dialogs';
import { pickTextFile } from '@/platform/storage/pickTextFile';
import { fillText } from '@/platform/values/filledText';
import { formatPeso } from '@/platform/values/money';
import { AppText } from '@/ui/AppText';
import { atoms } from '@/ui/atoms';
import { CheckRow } from '@/ui/forms/CheckRow';
import { KeyboardSafeFormModal } from '@/ui/forms/KeyboardSafeFormModal';
import { KitButton } from '@/ui/kit/KitButton';
import { colors, radii, spacing } from '@/ui/tokens';
import { useAction } from '@/ui/useAction';

const CSV_TYPES = ['text/csv', 'text/comma-separated-values', 'application/vnd.ms-excel'];
const SHOWN_ISSUES = 4;

export interface InventoryCsvImportModalProps {
  scope: BranchScope;
  onClose: () => void;
}

/** Many products at once, from a spreadsheet. */
export function InventoryCsvImportModal({ scope, onClose }: InventoryCsvImportModalProps) {
  const [file, setFile] = useState<{ name: string; preview: InventoryCsvPreview }>();
  const [failure, setFailure] = useState<string>();
  const [done, setDone] = useState(0);
  const [joinsTwins, setJoinsTwins] = useState(true);
  const isStopped = useRef(false);
  const { action, act } = useAction<'template' | 'choose' | 'import'>();
  const isImporting = action === 'import';

  const attempt = (name: 'template' | 'choose' | 'import', work: () => Promise<unknown>) =>
    act(name, async () => {
      setFailure(undefined);
      try {
        await work();
      } catch (error) {
        setFailure(sanitizeError(error));
      }
    });

  const choose = () =>
    attempt('choose', async () => {
      const picked = await pickTextFile(CSV_TYPES);
      if (!picked) return;
      setFile(undefined);
      setDone(0);
      const preview = await checkInventoryCsv(scope, parseInventoryCsv(picked.text));
      setFile({ name: picked.name, preview });
    });

  const start = () =>
    attempt('import', async () => {
      if (!file) return;
      isStopped.current = false;
      const result = await importInventoryCsv({
        ...scope,
        preview: file.preview,
        joinsTwins,
        onProgress: setDone,
        isStopped: () => isStopped.current,
      });
      if (result.isStopped) return;
      onClose();
      await notify('Inventory import complete', outcomeOf(result));
    });

  const { rows = [], issues = [], twins = [] } = file?.preview ?? {};
  const shortened = rows.filter(({ lostCode }) => lostCode);
  const foreignPhotos = rows.filter(({ hasForeignPhoto }) => hasForeignPhoto).length;
  const mayImport = rows.length > 0 && issues.length === 0;

  return (
    <KeyboardSafeFormModal
      visible
      title="Import your inventory"
      subtitle="Download the template, fill in your products, then upload the completed CSV."
      // What is being stored goes on: it is stopped by its own button.
      onClose={() => !isImporting && onClose()}
      maxWidth={620}
      footer={
        isImporting ? (
          <KitButton
            tone="secondary"
            label="Stop after this step"
            onPress={() => {
              isStopped.current = true;
            }}
          />
        ) : (
          <KitButton
            label={
              done > 0
                ? fillText('Go on: {count} left', { count: rows.length - done })
                : fillText('Import: {count}', { count: rows.length })
            }
            disabled={!mayImport}
            onPress={start}
          />
        )
      }
    >
      <View style={atoms.wrap}>
        <KitButton
          tone="secondary"
          label="Download CSV template"
          icon={<Download size={18} color={colors.brand} />}
          busy={action === 'template'}
          disabled={isImporting}
          onPress={() =>
            attempt('template', () => exportCsvText('korvel-inventory-template', buildInventoryTemplateCsv()))
          }
          style={styles.button}
        />
        <KitButton
          label="Choose completed CSV"
          icon={<Upload size={18} color={colors.textOnBrand} />}
          busy={action === 'choose'}
          disabled={isImporting}
          onPress={choose}
          style={styles.button}
        />
      </View>
      <AppText muted variant="caption">
        Only product_name is required. A column that you leave out changes nothing; an empty cell empties the
        field.
      </AppText>
      {file ? (
        <View style={[styles.result, issues.length > 0 && styles.wrong]}>
          <AppText translate={false} muted variant="caption">
            {file.name}
          </AppText>
          <AppText style={atoms.bold}>
            {issues.length > 0
              ? fillText('Lines to fix: {count}', { count: issues.length })
              : fillText('Ready to import: {count}', { count: rows.length })}
          </AppText>
          {mayImport ? <AppText>{pricesOf(rows[0])}</AppText> : null}
          {shortened.length > 0 ? (
            <View style={styles.notice}>
              <AppText style={atoms.bold}>
                {fillText('Codes that the spreadsheet has shortened: {count}', { count: shortened.length })}
              </AppText>
              <AppText>
                {fillText(
                  'Of {code} the last digits are gone, so these lines go in without a code. To keep the codes, show their column as text or as whole numbers, save the file and choose it again.',
                  { code: shortened[0]?.lostCode ?? '' },
                )}
              </AppText>
              <AppText muted translate={false}>
                {namesOf(shortened)}
              </AppText>
            </View>
          ) : null}
          {foreignPhotos > 0 ? (
            <AppText muted>
              {fillText('Photos on other websites are left out: {count}. Add yours in the product.', {
                count: foreignPhotos,
              })}
            </AppText>
          ) : null}
          {mayImport && twins.length > 0 ? (
            <View style={styles.notice}>
              <AppText style={atoms.bold}>
                {fillText('You have these already, without their barcode: {count}', { count: twins.length })}
              </AppText>
              <AppText muted translate={false}>
                {namesOf(twins)}
              </AppText>
              <CheckRow
                label="They are the same: give them the codes of this file"
                checked={joinsTwins}
                disabled={isImporting}
                onChange={setJoinsTwins}
              />
              {joinsTwins ? null : <AppText muted>Each of them becomes a second product.</AppText>}
            </View>
          ) : null}
          {issues.slice(0, SHOWN_ISSUES).map(({ rowNumber, message }) => (
            <AppText key={rowNumber} style={styles.issue}>
              {message}
            </AppText>
          ))}
          {issues.length > SHOWN_ISSUES ? (
            <AppText style={styles.issue}>
              {fillText('And {count} more. Fix them, then choose the file again.', {
                count: issues.length - SHOWN_ISSUES,
              })}
            </AppText>
          ) : null}
          {isImporting || done > 0 ? (
            <AppText aria-live="polite">
              {fillText('Imported: {done} of {total}', { done, total: rows.length })}
            </AppText>
          ) : null}
        </View>
      ) : null}
      {failure ? (
        <AppText aria-live="polite" style={styles.issue}>
          {failure}
        </AppText>
      ) : null}
    </KeyboardSafeFormModal>
  );
}

const SHOWN_NAMES = 6;

const namesOf = (rows: readonly InventoryCsvRow[]) => {
  const names = rows.slice(0, SHOWN_NAMES).map(({ productName }) => productName);
  return rows.length > SHOWN_NAMES ? `${names.join(', ')} … +${rows.length - SHOWN_NAMES}` : names.join(', ');
};

const priceOr = (price: number | undefined) => (price === undefined ? '—' : formatPeso(price));

/** Of the first line: who mixed up two columns sees it here. */
const pricesOf = (row: InventoryCsvRow | undefined) =>
  fillText('Price check · Retail {retail} · Dealer {dealer} · Wholesale {wholesale}', {
    retail: priceOr(row?.fields.sellingPrice),
    dealer: priceOr(row?.fields.dealerPrice),
    wholesale: priceOr(row?.fields.wholesalePrice),
  });

const outcomeOf = ({ created, updated }: InventoryCsvImportResult) =>
  fillText('New products: {created}. Updated: {updated}.', { created, updated });

const styles = StyleSheet.create({
  button: { flexGrow: 1, flexBasis: 220 },
  result: {
    gap: 4,
    padding: spacing.md,
    borderRadius: radii.md,
    backgroundColor: colors.accentSoft,
  },
  wrong: { backgroundColor: colors.dangerSoft },
  notice: { gap: 4, marginTop: spacing.sm },
  issue: { color: colors.danger, fontSize: 13, lineHeight: 18 },
});
