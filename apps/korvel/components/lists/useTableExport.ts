import { useState } from 'react';
import {
  type ExportedTable,
  exportTable,
  type TableFormat,
} from '@/apps/korvel/services/printing/exportTable';
import { withBranches } from '@/apps/korvel/services/printing/namedBranches';
import { fillText } from '@/platform/values/filledText';
import { useAction } from '@/ui/useAction';

/** Makes a file of a list's records, and tells how far it is. */
export function useTableExport<R>(exported: ExportedTable<R> | undefined, all: () => Promise<readonly R[]>) {
  const [outcome, setOutcome] = useState('');
  const { act } = useAction<TableFormat>();
  const tellProgress = (part: number) =>
    setOutcome(fillText('Preparing the file… {percent}%', { percent: Math.round(part * 100) }));
  const save = (format: TableFormat) => () =>
    act(format, async () => {
      if (!exported) return;
      setOutcome('Preparing the file…');
      if (!exported.branchOf) return setOutcome(await exportTable(format, exported, all, tellProgress));
      const records = await all();
      const named = await withBranches(exported, records);
      setOutcome(await exportTable(format, named, async () => records, tellProgress));
    });
  return { outcome, save };
}
