import { useState } from 'react';
import { sayFailure } from '@/apps/korvel/components/forms/sayFailure';
import type { BranchScope } from '@/apps/korvel/offline/store/storeRegistry';
import { type FileResult, issueText } from '@/apps/korvel/services/imports/fileImport';
import { readTables, TABLE_FILE_TYPES } from '@/apps/korvel/services/imports/readTables';
import { menuCsvRows, menuImport } from '@/apps/korvel/services/kitchen/menu/importMenuCsv';
import {
  buildMenuTemplateCsv,
  MENU_CSV_HEADERS,
  parseMenuCsv,
  type ReadMenu,
} from '@/apps/korvel/services/kitchen/menu/menuCsv';
import { exportCsvText } from '@/apps/korvel/services/printing/tableExports';
import { notify } from '@/platform/device/dialogs';
import { pickFile } from '@/platform/storage/pickFile';
import { rowsToCsv } from '@/platform/values/csvText';
import { fillText } from '@/platform/values/filledText';
import { useVisibleText } from '@/ui/language/useVisibleText';
import { useAction } from '@/ui/useAction';

const SHOWN_ISSUES = 6;

/** The whole menu as a file for a spreadsheet, and back. */
export function useMenuFile(scope: BranchScope) {
  const say = useVisibleText();
  const [file, setFile] = useState<{ name: string; read: ReadMenu }>();
  const importing = useAction<'import'>(sayFailure('Menu import failed'));
  const exporting = useAction<'export'>(sayFailure('Menu export failed'));

  const importFile = () =>
    importing.act('import', async () => {
      const picked = await pickFile(TABLE_FILE_TYPES);
      if (!picked) return;
      setFile({ name: picked.name, read: parseMenuCsv(readTables(picked.name, picked.bytes)) });
    });

  const tell = async ({ added: created, updated, issues }: FileResult) => {
    setFile(undefined);
    const total = created + updated;
    const summary = fillText(
      '{created} created · {updated} updated · {total} of {attempted} valid rows imported.',
      { created, updated, total, attempted: Math.max(total, file?.read.rows.length ?? 0) },
    );
    const shown = issues.slice(0, SHOWN_ISSUES).map((issue) => issueText(issue, say));
    const count = issues.length;
    const left = fillText(
      count === 1
        ? 'One row was left out:'
        : count > shown.length
          ? '{count} rows were left out. The first {shown} of them:'
          : '{count} rows were left out:',
      { count, shown: shown.length },
    );
    await notify(
      count > 0 ? 'Some of the menu was not imported' : 'Menu import complete',
      [say(summary), ...(count > 0 ? ['', say(left), ...shown] : [])].join('\n'),
    );
  };

  /** Exports the menu; where there is none yet, an empty form for one. */
  const exportFile = () =>
    exporting.act('export', async () => {
      const rows = await menuCsvRows(scope);
      const text = rows.length > 0 ? rowsToCsv(MENU_CSV_HEADERS, rows) : buildMenuTemplateCsv();
      await exportCsvText('korvel-menu-items', text);
    });

  const open = () =>
    menuImport(scope, file?.name ?? '', file?.read ?? { rows: [], issues: [], notTaken: [] });

  return { file, open, tell, close: () => setFile(undefined), importFile, exportFile };
}
