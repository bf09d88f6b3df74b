import { quotationRights } from '@/apps/korvel/offline/orders/quotations/quotationRights';
import type { BusinessDocument } from '@/apps/korvel/offline/printing/types';
import { exportRowsXlsx } from '@/apps/korvel/services/printing/tableExports';
import {
  countHistory,
  customerHistory,
  type HistoryQuery,
} from '@/apps/korvel/services/quotations/receivables/customerHistory';
import { roundAccounting } from '@/apps/korvel/services/quotations/receivables/receivableRules';
import { requireRight } from '@/apps/korvel/services/session/rights/requireRight';
import { philippineBusinessDate } from '@/platform/values/businessDate';
import { newUuid } from '@/platform/values/newUuid';
import { isFallback, type PaperIdentity, resolveQuotationTemplate } from './branchTemplates';
import { HISTORY_COLUMNS, type HistoryColumnKey, type HistorySnapshot } from './historyHtml';
import { plenboDocumentFilename } from './plenboDocumentFilename';
import { addPaper } from './plenboDocumentRepository';

export interface HistoryOutputRequest {
  identity: PaperIdentity;
  customerName: string;
  query: HistoryQuery;
  columns: readonly HistoryColumnKey[];
}

const MOST_ROWS = 2000;

async function tableOf({ query, columns, identity: { branchName } }: HistoryOutputRequest) {
  const [{ records }, total] = await Promise.all([
    customerHistory(query, { limit: MOST_ROWS }),
    countHistory(query),
  ]);
  const rows = records.map((row) => ({ ...row, branchName }));
  const cells = rows.map((row) => columns.map((key) => HISTORY_COLUMNS[key].value(row) ?? null));
  return { rows, cells, total };
}

const fileOf = ({ identity, query }: HistoryOutputRequest, uniqueCode: string) =>
  plenboDocumentFilename({
    businessName: identity.businessName,
    documentType: 'Client-Account',
    date: query.dateTo ?? philippineBusinessDate(),
    uniqueCode,
  });

const stampOf = (time: string) => time.replace(/[:.]/g, '-');

/** Makes a paper or a workbook of what a customer has had with the branch. */
export const plenboHistoryOutputService = {
  /** Printed and saved as any paper: see `plenboQuotationOutputService`. */
  async generate(request: HistoryOutputRequest): Promise<BusinessDocument> {
    const { userId } = await requireRight(quotationRights.write, quotationRights.collect);
    const { identity, customerName, query, columns } = request;
    const { businessId, branchId, businessName, branchName, branchAddress, preparedBy } = identity;
    const { customerId, dateFrom, dateTo } = query;
    const { rows, cells, total } = await tableOf(request);
    const template = await resolveQuotationTemplate(identity);
    const createdAt = new Date().toISOString();
    const number = `HISTORY-${stampOf(createdAt)}`;
    const snapshot: HistorySnapshot = {
      customerName,
      columns,
      rows: cells,
      total,
      dateFrom,
      dateTo,
      preparedBy,
      createdAt,
      ...(isFallback(template) && { identity: { businessName, branchName, branchAddress } }),
    };
    return addPaper({
      id: newUuid(),
      businessId,
      branchId,
      customerId,
      customerName,
      number,
      type: 'transaction_history',
      sourceId: customerId,
      filename: fileOf(request, number),
      date: dateTo ?? philippineBusinessDate(),
      amount: roundAccounting(rows.reduce((sum, { amount }) => sum + amount, 0)),
      templateId: isFallback(template) ? undefined : template.id,
      snapshot: { ...snapshot },
      createdBy: userId,
    });
  },

  /** Answers how many records the file has, and how many there are. */
  async downloadXlsx(request: HistoryOutputRequest): Promise<{ count: number; total: number }> {
    const { cells, total } = await tableOf(request);
    const name = fileOf(request, `XLSX-${stampOf(new Date().toISOString())}`).replace(/\.pdf$/i, '');
    const headers = request.columns.map((key) => HISTORY_COLUMNS[key].header);
    await exportRowsXlsx(name, 'Client Account', headers, cells);
    return { count: cells.length, total };
  },
};
