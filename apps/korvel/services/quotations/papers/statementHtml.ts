import type { PlenboQuotationTemplate } from '@/apps/korvel/offline/printing/paperRecords';
import { escapeDocumentText as text } from '@/apps/korvel/services/printing/documents/documentFields';
import { stepsHtml } from '@/apps/korvel/services/printing/documents/paperPage';
import {
  type PaperColumn,
  paperTable,
  sumsTable,
} from '@/apps/korvel/services/printing/documents/paperTable';
import type {
  CarriedAccount,
  PlenboStatement,
  PlenboStatementLine,
} from '@/apps/korvel/services/quotations/receivables/plenboReportingRepository';
import { formatPeso, roundMoney } from '@/platform/values/money';
import { sayOnPaper } from '@/platform/values/sayOnPaper';
import { branchPaper, linesHtml, longDay, say, shortDay, signatoriesHtml } from './branchPaper';

const STYLE = `
.lines .name span, .lines td span { display: block; font-weight: normal }
.lines td small { display: block; font-size: 9.5px }
.lines tbody tr:nth-child(even) td { background: #F2F5F3 }
.lines .status { display: inline-block }
.status-overdue { color: #fff; background: #111 }
.carried { margin-top: 14px }
.ages { display: flex; margin-top: 14px; padding-top: 6px; border-top: 2px solid #222; break-inside: avoid }
.ages div { flex: 1 } .ages strong { display: block; font-size: 13px }
.end { display: flex; gap: 28px; margin-top: 24px; break-inside: avoid }
.end > div:first-child { flex: 1 }
.end .signatures { flex: none; width: 230px; margin: 0 }
.end .signatures div { position: relative }
.schedule { width: auto; margin-top: 4px } .schedule td { padding: 1px 18px 1px 0 } .schedule td + td { text-align: right }`;

const AGES = [
  ['current', 'Not yet due'],
  ['1_30', '1–30 days late'],
  ['31_60', '31–60 days late'],
  ['61_90', '61–90 days late'],
  ['over_90', 'Over 90 days late'],
] as const;

const minus = (amount: number) => `−${formatPeso(amount)}`;

const inWords = (name: string) =>
  say(name.charAt(0).toUpperCase() + name.slice(1).replaceAll('_', ' ')).toUpperCase();

const isCharge = ({ sourceType }: PlenboStatementLine) => sourceType === 'receivable';

/** Said of an account where it stands first, or is charged: not again with each of its payments. */
const accountsIn = (lines: readonly PlenboStatementLine[]) => {
  const firsts = new Map<string, PlenboStatementLine>();
  for (const line of lines) {
    if (!firsts.has(line.documentNumber)) firsts.set(line.documentNumber, line);
  }
  return (line: PlenboStatementLine, html: () => string) => ({
    html: isCharge(line) || firsts.get(line.documentNumber) === line ? html() : '',
  });
};

function termsHtml({ snapshot }: Pick<CarriedAccount, 'snapshot'>): string {
  const { dueDate, paymentCount, paymentDates } = snapshot;
  const splits = sayOnPaper(paymentCount === 1 ? '1 payment split' : '{count} payment splits', {
    count: paymentCount,
  });
  const terms = [
    `<b>${dueDate ? `${say('Due')} ${text(shortDay(dueDate))}` : say('Due date not set')}</b>`,
    paymentCount > 0 ? splits : say('No payment recorded'),
    paymentDates.length > 0 ? `${say('Paid:')} ${text(paymentDates.map(shortDay).join(', '))}` : '',
  ];
  return terms.filter(Boolean).join('<br>');
}

function statusHtml({ snapshot: { paymentStatus } }: Pick<CarriedAccount, 'snapshot'>): string {
  const status = text(paymentStatus.replaceAll('_', '-'));
  return `<span class="status status-${status}">${inWords(paymentStatus)}</span>`;
}

const documentCell = ({
  documentNumber,
  description,
}: Pick<CarriedAccount, 'documentNumber' | 'description'>) => ({
  html: `<b>${text(documentNumber || '—')}</b><span>${text(description || '—')}</span>`,
});

function amountHtml(line: PlenboStatementLine): string {
  const { sourceType, debit, credit } = line;
  if (isCharge(line)) return `<b>${formatPeso(debit)}</b>`;
  const kind = sourceType === 'credit' ? 'CREDIT' : inWords(sourceType);
  return `<b>${credit > 0 ? minus(credit) : formatPeso(debit)}</b><small>${kind}</small>`;
}

const columns = (
  ofAccount: ReturnType<typeof accountsIn>,
): ReadonlyArray<PaperColumn<PlenboStatementLine>> => [
  { title: sayOnPaper('Date'), cell: ({ effectiveDate }) => shortDay(effectiveDate) },
  { title: sayOnPaper('Document'), className: 'name', cell: documentCell },
  { title: sayOnPaper('Payment status'), cell: (line) => ofAccount(line, () => statusHtml(line)) },
  { title: sayOnPaper('Terms'), cell: (line) => ofAccount(line, () => termsHtml(line)) },
  { title: sayOnPaper('Amount'), align: 'right', cell: (line) => ({ html: amountHtml(line) }) },
  {
    title: sayOnPaper('Balance'),
    align: 'right',
    cell: ({ balance }) => ({ html: `<b>${formatPeso(balance)}</b>` }),
  },
];

const carriedColumns = (): ReadonlyArray<PaperColumn<CarriedAccount>> => [
  { title: sayOnPaper('Charged before, and still open'), className: 'name', cell: documentCell },
  { title: sayOnPaper('Payment status'), cell: (account) => ({ html: statusHtml(account) }) },
  { title: sayOnPaper('Terms'), cell: (account) => ({ html: termsHtml(account) }) },
  {
    title: sayOnPaper('Still owed'),
    align: 'right',
    cell: ({ balance }) => ({ html: `<b>${formatPeso(balance)}</b>` }),
  },
];

export function renderPlenboStatementHtml(
  statement: PlenboStatement,
  template: PlenboQuotationTemplate,
): string {
  const { customer, closingBalance, openingBalance, aging, paymentSchedule, statementNumber } = statement;
  const late = roundMoney(closingBalance - aging.current);
  const { newCharges, paymentsTotal, creditsTotal, adjustmentsTotal, carried = [] } = statement;
  const steps: Array<readonly [string, string]> = [
    ['Opening balance', formatPeso(openingBalance)],
    ['New charges', `+ ${formatPeso(newCharges)}`],
    ['Payments', `− ${formatPeso(paymentsTotal)}`],
    ['Credits', `− ${formatPeso(creditsTotal)}`],
    ...(adjustmentsTotal === 0
      ? []
      : [
          [
            'Adjustments',
            `${adjustmentsTotal < 0 ? '−' : '+'} ${formatPeso(Math.abs(adjustmentsTotal))}`,
          ] as const,
        ]),
    ['Closing balance', `= ${formatPeso(closingBalance)}`],
  ];
  const contact = [customer.phone, customer.tin && `TIN ${customer.tin}`].filter(Boolean).join(' · ');
  const period = `${longDay(statement.periodStart)} – ${longDay(statement.periodEnd)}`;
  const due = statement.dueDate && `${say('Please pay until')} <b>${text(longDay(statement.dueDate))}</b>`;
  const since =
    (statement.paidSince ?? 0) > 0 &&
    `${say('Paid since then, not counted here:')} ${formatPeso(statement.paidSince ?? 0)}`;
  const promised = paymentSchedule.map(({ dueDate, amount }) => ({
    label: longDay(dueDate),
    amount: formatPeso(amount),
  }));
  const content = `<div class="top"><div><span class="caption">${say('Account of')}</span>
<strong class="whom">${text(customer.legalName || customer.displayName)}</strong>${[customer.address, contact, period].filter(Boolean).map(text).join('<br>')}</div>
<div class="sum"><span class="caption">${say('Balance')}</span><strong data-value>${formatPeso(closingBalance)}</strong>${[late > 0 ? `${say('of this')} <b>${formatPeso(late)} ${say('overdue')}</b>` : '', due, since].filter(Boolean).join('<br>')}</div></div>
${stepsHtml(steps)}
${paperTable(columns(accountsIn(statement.lines)), statement.lines, { none: sayOnPaper('Nothing was charged or paid in this period.') })}
${carried.length > 0 ? paperTable(carriedColumns(), carried, { className: 'lines carried' }) : ''}
<section class="ages">${AGES.map(([age, label]) => `<div>${say(label)}<strong data-value>${formatPeso(aging[age])}</strong></div>`).join('')}</section>
<div class="end"><div>${promised.length > 0 ? `<b>${say('Payment schedule')}</b>${sumsTable(promised, 'schedule')}<br>` : ''}<b>${say('How to pay')}</b><br>${statement.paymentInstructions ? `${linesHtml(statement.paymentInstructions)}<br>` : ''}${say('Please write this number in the reference:')} <b>${text(statementNumber)}</b></div>
<div class="signatures">${signatoriesHtml(template, statement.preparedBy)[0] ?? ''}</div></div>`;
  return branchPaper({
    template,
    title: 'Statement of account',
    number: statementNumber,
    date: longDay(statement.createdAt),
    content,
    style: STYLE,
  });
}
