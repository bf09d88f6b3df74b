import { HtmlDocumentPreviewModal } from '@/apps/korvel/components/printing/HtmlDocumentPreviewModal';
import { useLoaded } from '@/apps/korvel/components/sync/useLoaded';
import type { CatalogScope } from '@/apps/korvel/offline/catalog/records';
import {
  makeStockReport,
  type ReportPeriod,
  stockReportColumns,
  stockReportFile,
  stockReportHtml,
  stockReportTitle,
} from '@/apps/korvel/services/inventory/stockReport';
import { exportTable } from '@/apps/korvel/services/printing/exportTable';
import { notify } from '@/platform/dialogs';
import { showsHtmlPages } from '@/platform/HtmlPage';
import { KeyboardSafeFormModal } from '@/ui/forms/KeyboardSafeFormModal';
import { KitEmptyState } from '@/ui/kit/KitEmptyState';
import { useVisibleText } from '@/ui/language/useVisibleText';
import { LoadingSpinner } from '@/ui/lists/LoadingSpinner';
import { NativeStockReport } from './NativeStockReport';

export interface StockReportPreviewProps {
  scope: CatalogScope;
  branchName: string;
  period: ReportPeriod;
  onClose: () => void;
}

/** The stock of the morning or the evening, before it is printed. */
export function StockReportPreview({ scope, branchName, period, onClose }: StockReportPreviewProps) {
  const say = useVisibleText();
  const title = stockReportTitle({ period });
  // Of one moment: sales that are made meanwhile belong to the next one.
  const made = useLoaded({ of: [scope, period], load: () => makeStockReport(scope, period, branchName) });
  const report = made.value;
  if (!report) {
    return (
      <KeyboardSafeFormModal visible title={title} onClose={onClose} maxWidth={480} preferredHeight={320}>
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
  const columns = stockReportColumns(report);
  const saveCsv = async () =>
    notify(
      title,
      await exportTable(
        'csv',
        { fileName: stockReportFile(report), title, columns },
        async () => report.lines,
      ),
    );
  return (
    <HtmlDocumentPreviewModal
      visible
      editable
      shareEnabled
      title={title}
      html={stockReportHtml(report, scope, say)}
      nativePreview={showsHtmlPages ? undefined : <NativeStockReport report={report} />}
      onCsv={() => void saveCsv()}
      onClose={onClose}
    />
  );
}
