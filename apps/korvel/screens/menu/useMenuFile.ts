import { sayFailure } from '@/apps/korvel/components/forms/sayFailure';
import type { BranchScope } from '@/apps/korvel/offline/store/storeRegistry';
import { importMenuCsv, menuCsvRows } from '@/apps/korvel/services/kitchen/menu/importMenuCsv';
import {
  buildMenuTemplateCsv,
  MENU_CSV_HEADERS,
  parseMenuCsv,
} from '@/apps/korvel/services/kitchen/menu/menuCsv';
import { exportCsvText } from '@/apps/korvel/services/printing/tableExports';
import { notify } from '@/platform/device/dialogs';
import { pickTextFile } from '@/platform/storage/pickTextFile';
import { rowsToCsv } from '@/platform/values/csvText';
import { fillText, joinSentences } from '@/platform/values/filledText';
import { useAction } from '@/ui/useAction';

const CSV_TYPES = ['text/csv', 'text/comma-separated-values', 'application/vnd.ms-excel'];
const SHOWN_ISSUES = 6;

/** The whole menu as a file for a spreadsheet, and back. */
export function useMenuFile(scope: BranchScope) {
  const importing = useAction<'import'>(sayFailure('Menu import failed'));
  const exporting = useAction<'export'>(sayFailure('Menu export failed'));

  const importFile = () =>
    importing.act('import', async () => {
      const picked = await pickTextFile(CSV_TYPES);
      if (!picked) return;
      const { rows, issues } = parseMenuCsv(picked.text);
      const done = await importMenuCsv(scope, rows);
      const { created, updated, total, attempted } = done;
      const summary = fillText(
        '{created} created · {updated} updated · {total} of {attempted} valid rows imported.',
        { created, updated, total, attempted },
      );
      const skipped = [...issues, ...done.issues];
      const shown = skipped.slice(0, SHOWN_ISSUES);
      const left =
        skipped.length === 0
          ? undefined
          : fillText(
              skipped.length === 1
                ? 'One row was left out:'
                : skipped.length > shown.length
                  ? '{count} rows were left out. The first {shown} of them:'
                  : '{count} rows were left out:',
              { count: skipped.length, shown: shown.length },
            );
      void notify(
        left ? 'Some of the menu was not imported' : 'Menu import complete',
        joinSentences([summary, left, ...shown], '\n'),
      );
    });

  /** Where there is no menu yet, an empty form for one. */
  const exportFile = () =>
    exporting.act('export', async () => {
      const rows = await menuCsvRows(scope);
      const text = rows.length > 0 ? rowsToCsv(MENU_CSV_HEADERS, rows) : buildMenuTemplateCsv();
      await exportCsvText('korvel-menu-items', text);
    });

  return { isImporting: importing.action !== null, importFile, exportFile };
}
