import { useState } from 'react';
import { View } from 'react-native';
import { HtmlDocumentPreviewModal } from '@/apps/korvel/components/printing/HtmlDocumentPreviewModal';
import { useLoaded } from '@/apps/korvel/components/sync/useLoaded';
import type { BranchScope } from '@/apps/korvel/offline/store/storeRegistry';
import {
  correctedReport,
  correctionsOf,
  makeStockReport,
  type ReportPeriod,
  type StockReport,
  stockReportCsv,
  stockReportFile,
  stockReportHtml,
  stockReportTitle,
} from '@/apps/korvel/services/inventory/stockReport';
import { loadKeptEdits, saveDocumentEdits } from '@/apps/korvel/services/printing/documents/documentEdits';
import type { DocumentFieldEdits } from '@/apps/korvel/services/printing/documents/documentFields';
import { exportTable } from '@/apps/korvel/services/printing/exportTable';
import { notify } from '@/platform/device/dialogs';
import { showsHtmlPages } from '@/platform/page/HtmlPage';
import { atoms } from '@/ui/atoms';
import { AdaptiveOptionSelector } from '@/ui/forms/AdaptiveOptionSelector';
import { KeyboardSafeFormModal } from '@/ui/forms/KeyboardSafeFormModal';
import { KitButton } from '@/ui/kit/KitButton';
import { KitEmptyState } from '@/ui/kit/KitEmptyState';
import { useVisibleText } from '@/ui/language/useVisibleText';
import { LoadingSpinner } from '@/ui/lists/LoadingSpinner';
import { NativeStockReport } from './NativeStockReport';

export interface StockReportPreviewProps {
  scope: BranchScope;
  branchName: string;
  period: ReportPeriod;
  onClose: () => void;
}

const withOthers = (report: StockReport, ids: readonly string[]): StockReport => ({
  ...report,
  lines: [...report.lines, ...report.others.filter(({ id }) => ids.includes(id))].sort((a, b) =>
    a.name.localeCompare(b.name, undefined, { numeric: true }),
  ),
  others: report.others.filter(({ id }) => !ids.includes(id)),
});

/** The stock of the morning or the evening, before it is printed. */
export function StockReportPreview({ scope, branchName, period, onClose }: StockReportPreviewProps) {
  const say = useVisibleText();
  const title = stockReportTitle({ period });
  // The report is of one moment: sales that are made meanwhile belong to the next one.
  const made = useLoaded({
    of: [scope, period],
    async load() {
      const report = await makeStockReport(scope, period, branchName);
      return { report, corrections: await loadKeptEdits(stockReportHtml(report, scope, say)) };
    },
  });
  const [typed, setTyped] = useState<DocumentFieldEdits>();
  const [added, setAdded] = useState<readonly string[]>([]);
  const [chosen, setChosen] = useState('');
  const counted = made.value && withOthers(made.value.report, added);
  if (!counted) {
    return (
      <KeyboardSafeFormModal visible title={title} onClose={onClose} maxWidth={480} preferredHeight="content">
        {made.state === 'failed' ? (
          <KitEmptyState
            title="This report could not be made."
            action={{ label: 'Try again', onPress: made.again }}
          />
        ) : (
          <LoadingSpinner />
        )}
      </KeyboardSafeFormModal>
    );
  }
  const corrections = typed ?? made.value?.corrections ?? {};
  const report = correctedReport(counted, corrections);
  const html = stockReportHtml(report, scope, say);
  async function correct(edits: DocumentFieldEdits) {
    const next = { ...corrections, ...correctionsOf(counted ?? report, edits) };
    await saveDocumentEdits(html, next);
    setTyped(next);
  }
  const saveCsv = async () =>
    notify(
      title,
      await exportTable(
        'csv',
        { fileName: stockReportFile(report), title, columns: [], toCsv: () => stockReportCsv(report) },
        async () => report.lines,
      ),
    );
  return (
    <HtmlDocumentPreviewModal
      visible
      editable
      shareEnabled
      title={title}
      html={html}
      onEdited={correct}
      toolbar={
        report.others.length > 0 ? (
          <View style={atoms.line}>
            <View style={atoms.fill}>
              <AdaptiveOptionSelector
                accessibilityLabel="Add another inventory item"
                placeholder="Add another inventory item"
                options={report.others.map(({ id, name }) => ({ key: id, label: name, isName: true }))}
                selectedKey={chosen}
                onSelect={setChosen}
                minWidth={0}
              />
            </View>
            <KitButton
              compact
              tone="secondary"
              label="Add"
              disabled={!chosen}
              onPress={() => {
                setAdded([...added, chosen]);
                setChosen('');
              }}
            />
          </View>
        ) : undefined
      }
      nativePreview={showsHtmlPages ? undefined : <NativeStockReport report={report} />}
      onCsv={() => void saveCsv()}
      onClose={onClose}
    />
  );
}
