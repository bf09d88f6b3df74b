import type { Billing, StatementPeriod } from '@/apps/korvel/services/clinic/billings';
import type { Patient } from '@/apps/korvel/services/clinic/patients';
import { escapeDocumentText as text } from '@/apps/korvel/services/printing/documents/documentFields';
import { philippineBusinessDate } from '@/platform/values/businessDate';
import { formatPeso, roundMoney } from '@/platform/values/money';
import { clinicPaper, linesHtml } from './clinicPaper';

export interface Statement extends Pick<StatementPeriod, 'from' | 'until'> {
  patient: Patient;
  billings: readonly Billing[];
  madeAt?: Date;
}

const sumOf = (billings: readonly Billing[], field: 'amount' | 'amountPaid') =>
  roundMoney(billings.reduce((sum, billing) => sum + billing[field], 0));

const rowOf = (billing: Billing) => {
  const { invoiceNumber, serviceNames, amount, amountPaid, status, balance, issuedAt } = billing;
  const cells = [
    philippineBusinessDate(issuedAt),
    invoiceNumber,
    serviceNames.join(', '),
    formatPeso(amount),
    formatPeso(amountPaid),
    status.replaceAll('_', ' '),
    formatPeso(balance),
  ];
  return `<tr>${cells.map((cell) => `<td>${text(cell)}</td>`).join('')}</tr>`;
};

const HEADINGS = ['Date', 'Invoice', 'Services', 'Charge', 'Paid', 'Status', 'Balance'];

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
  const rows =
    billings.map(rowOf).join('') || '<tr><td colspan="7">No billing records for this period.</td></tr>';
  const totals = [
    ['Original charges', charges],
    ['Payments / credits', payments],
  ] as const;
  const body = `<section><h3>Patient</h3><strong>${text(displayName)}</strong><br>${linesHtml([phone, email].filter(Boolean).join(' · '))}</section>
<table><thead><tr>${HEADINGS.map((heading) => `<th>${heading}</th>`).join('')}</tr></thead><tbody>${rows}</tbody></table>
<div class="totals">${totals.map(([label, sum]) => `<div><span>${label}</span><span>${formatPeso(sum)}</span></div>`).join('')}
<div class="due"><span>Outstanding balance</span><span>${formatPeso(outstanding)}</span></div></div>`;
  const title = 'PATIENT BILLING STATEMENT';
  return clinicPaper({ businessId, branchId, title, meta: `${from} to ${until}`, body, madeAt });
}
