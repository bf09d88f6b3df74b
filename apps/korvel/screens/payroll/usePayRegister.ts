import { useState } from 'react';
import { sayFailure } from '@/apps/korvel/components/forms/sayFailure';
import { payrollRegisterHtml } from '@/apps/korvel/services/payroll/payPapers';
import type { PayRunRow } from '@/apps/korvel/services/payroll/payRun';
import { exportHtmlPdf } from '@/apps/korvel/services/printing/tableExports';
import { notify } from '@/platform/device/dialogs';

/** Everybody's pay as one document, to read, print and send. */
export function usePayRegister() {
  const [shown, setShown] = useState<{ html: string; label: string }>();
  return {
    async open(rows: readonly PayRunRow[], label: string) {
      if (rows.length === 0) {
        return notify('No payroll to summarize', 'Create or release employee payroll for this period first.');
      }
      await payrollRegisterHtml(rows, label).then(
        (html) => setShown({ html, label }),
        sayFailure('Preview unavailable'),
      );
    },
    preview: {
      visible: shown !== undefined,
      title: 'Payroll Summary Report',
      html: shown?.html ?? '',
      shareEnabled: true,
      onShare: () => exportHtmlPdf(`payroll-summary-${shown?.label}`, shown?.html ?? ''),
      onClose: () => setShown(undefined),
    },
  };
}
