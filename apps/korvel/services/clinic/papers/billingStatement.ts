import type { ListedBill } from '@/apps/korvel/offline/clinic/types';
import type { StatementPeriod } from '@/apps/korvel/services/clinic/billings';
import type { Patient } from '@/apps/korvel/services/clinic/patients';
import { escapeDocumentText as text } from '@/apps/korvel/services/printing/documents/documentFields';
import { type PaperColumn, paperTable } from '@/apps/korvel/services/printing/documents/paperTable';
import { philippineBusinessDate } from '@/platform/values/businessDate';
import { formatPeso, roundMoney } from '@/platform/values/money';
import { clinicPaper, linesHtml } from './clinicPaper';

export interface Statement extends Pick<StatementPeriod, 'from' | 'until'> {
  patient: Patient;
  billings: readonly ListedBill[];
  madeAt?: Date;
}

const sumOf = (billings: readonly ListedBill[], field: 'amount' | 'amountPaid') =>
  roundMoney(billings.reduce((sum, billing) => sum + billing[field], 0));

const COLUMNS: ReadonlyArray<PaperColumn<ListedBill>> = [
  { title: 'Date', cell: ({ issuedAt }) => philippineBusinessDate(issuedAt) },
  { title: 'Invoice', cell: ({ invoiceNumber }) => invoiceNumber },
  { title: 'Services', cell: ({ serviceNames }) => serviceNames.join(', ') },
  { title: 'Charge', cell: ({ amount }) => formatPeso(amount) },
  { title: 'Paid', cell: ({ amountPaid }) => formatPeso(amountPaid) },
  { title: 'Status', cell: ({ status }) => status.replaceAll('_', ' ') },
  { title: 'Balance', cell: ({ balance }) => formatPeso(balance) },
];

export async function billingStatementHtml({
  patient,
  billings,
  from,
  until,
  madeAt,
}: Statement): Promise<string> {
  const { businessId, branchId, displayName, phone, email } = patient;
  const [charges, payments] = [sumOf(billings, 'amount'), sumOf(billings, 'amountPaid')];
  const outstanding = Math.max(0, roundMoney(charges - payments));
  const totals = [
    ['Original charges', charges],
    ['Payments / credits', payments],
  ] as const;
  const body = `<section><h3>Patient</h3><strong>${text(displayName)}</strong><br>${linesHtml([phone, email].filter(Boolean).join(' · '))}</section>
${paperTable(COLUMNS, billings, { none: 'No billing records for this period.' })}
<div class="totals">${totals.map(([label, sum]) => `<div><span>${label}</span><span>${formatPeso(sum)}</span></div>`).join('')}
<div class="due"><span>Outstanding balance</span><span>${formatPeso(outstanding)}</span></div></div>`;
  const title = 'PATIENT BILLING STATEMENT';
  return clinicPaper({ businessId, branchId, title, meta: `${from} to ${until}`, body, madeAt });
}
