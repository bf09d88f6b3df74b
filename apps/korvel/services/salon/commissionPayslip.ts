import type { Employee } from '@/apps/korvel/offline/employees/types';
import { sumOfMoney } from '@/apps/korvel/offline/payroll/payState';
import type { SalonCommission, SalonCommissionRelease } from '@/apps/korvel/offline/salon/commissionRecords';
import type { Say } from '@/apps/korvel/services/payroll/payLineText';
import { escapeDocumentText as text } from '@/apps/korvel/services/printing/documents/documentFields';
import { printedPage } from '@/apps/korvel/services/printing/documents/printedPage';
import {
  centerThermalText,
  largeThermalText,
  thermalColumns,
  thermalDivider,
  wrapThermalText,
} from '@/apps/korvel/services/printing/thermal/thermalText';
import { dayText } from '@/platform/values/businessDate';
import { fillText } from '@/platform/values/filledText';
import { formatPeso, formatThermalPeso } from '@/platform/values/money';
import { clockText } from '@/platform/values/timeTexts';

const WIDTH = 32;
/** The salon's own colour, on paper as on the screen. */
export const ACCENT = '#D63384';

export interface PayslipLine {
  label: string;
  count: number;
  amount: number;
}

/**
 * Adds up what a release paid for, by a name. What was taken back stands by itself: nobody did less than they
 * did.
 */
function groups(
  { paid }: SalonCommissionRelease,
  entries: readonly SalonCommission[],
  labelOf: (entry: SalonCommission, isTaken: boolean) => string,
): PayslipLine[] {
  const found = new Map<string, PayslipLine>();
  for (const entry of entries) {
    const amount = paid[entry.id];
    if (amount === undefined) continue;
    const label = labelOf(entry, amount < 0);
    const line = found.get(label) ?? { label, count: 0, amount: 0 };
    found.set(label, {
      label,
      count: line.count + entry.quantity,
      amount: sumOfMoney([line.amount, amount]),
    });
  }
  return [...found.values()];
}

interface PayslipInput {
  release: SalonCommissionRelease;
  entries: readonly SalonCommission[];
  businessName: string;
  employee: Pick<Employee, 'position'> | undefined;
  ownerName: string;
}

/** Makes the paper that a stylist gets with the money: for the receipt printer, and as a page. */
export function payslipData({ release, entries, employee, ...names }: PayslipInput, say: Say) {
  const { employeeName, releasedAt, periodFrom, periodTo, totalReleased, releaseNumber } = release;
  const businessName = names.businessName.trim() || 'Brelis';
  const ownerName = names.ownerName.trim() || say('Owner');
  const position = employee?.position?.trim() || say('Technician');
  const back = (label: string, isTaken: boolean) => (isTaken ? `${label} · ${say('taken back')}` : label);
  const dateOf = (time: string) => say(dayText(time));
  const days = groups(release, entries, ({ earnedAt }, isTaken) => back(dateOf(earnedAt), isTaken));
  const services = groups(release, entries, ({ serviceName }, isTaken) => back(serviceName, isTaken));
  const served = ({ count }: PayslipLine) =>
    say(fillText(count === 1 ? '{count} service' : '{count} services', { count }));
  const released = `${dateOf(releasedAt)} ${clockText(releasedAt)}`;
  const [first, last] = [dateOf(periodFrom), dateOf(periodTo)];
  const covered = first === last ? first : `${first} – ${last}`;

  const rule = thermalDivider(WIDTH);
  const pair = (label: string, value: string) => wrapThermalText(`${say(label)}: ${value}`, WIDTH);
  const money = (label: string, amount: number) => thermalColumns(label, formatThermalPeso(amount), WIDTH);
  const lines = [
    ...largeThermalText(businessName, WIDTH),
    ...centerThermalText('BRELIS PAYSLIP', WIDTH),
    ...centerThermalText(releaseNumber, WIDTH),
    rule,
    ...pair('Employee', employeeName),
    ...pair('Position', position),
    ...pair('Released', released),
    ...pair('Covered', covered.replace('–', '-')),
    rule,
    ...wrapThermalText(say('DAILY EARNINGS'), WIDTH),
    ...days.flatMap((day) => money(`${day.label}  ${served(day)}`, day.amount)),
    rule,
    ...wrapThermalText(say('SERVICE BREAKDOWN'), WIDTH),
    ...services.flatMap(({ label, count, amount }) => money(`${label} x${count}`, amount)),
    rule,
    ...thermalColumns(say('TOTAL'), formatThermalPeso(totalReleased), WIDTH).map(
      (line) => `<EM>${line}</EM>`,
    ),
    '',
    ...pair('Owner', ownerName),
    ...wrapThermalText(say('Owner signature: '), WIDTH),
    '',
    '_'.repeat(15),
    ...wrapThermalText(say('Employee signature: '), WIDTH),
    '',
    '_'.repeat(15),
    '',
  ];

  const row = (label: string, amount: number) =>
    `<p class="row"><span>${text(label)}</span><b data-value>${text(formatPeso(amount))}</b></p>`;
  const signature = (label: string) => `<div>${'_'.repeat(16)}<br>${text(say(label))}</div>`;
  const html = printedPage({
    title: `${say('Payslip')} ${employeeName}`,
    margin: '0',
    style: `
body { padding: 32px; font-size: 14px; line-height: 1.45; color: #30222a }
main { max-width: 720px; margin: 0 auto; padding: 28px; border-top: 10px solid ${ACCENT} }
h1, h2 { margin: 0 0 6px; overflow-wrap: anywhere } h3 { margin: 0 } p { margin: 8px 0 } hr { border: 0; border-top: 1px solid #C9A9B9 }
.row { display: flex; justify-content: space-between; gap: 16px; font-variant-numeric: tabular-nums }
.signatures { display: flex; gap: 70px; margin-top: 55px }
`,
    body: `<main><h1>${text(businessName)}</h1><h2>Brelis Payroll Payslip</h2>
<p><b>${text(employeeName)}</b> · ${text(position)}</p>
<p>${text(say('Released'))} ${text(released)}<br>${text(say('Covered'))} ${text(covered)}<br>${text(releaseNumber)}</p><hr>
<h3>${text(say('Daily earnings'))}</h3>${days.map((day) => row(`${day.label}: ${served(day)}`, day.amount)).join('')}<hr>
<h3>${text(say('Service breakdown'))}</h3>${services.map(({ label, count, amount }) => row(`${label} × ${count}`, amount)).join('')}<hr>
<h2 class="row"><span>${text(say('Total'))}</span><span data-value>${text(formatPeso(totalReleased))}</span></h2><br>
<p>${text(say('Owner'))}: ${text(ownerName)}</p>
<div class="signatures">${signature('Owner signature')}${signature('Employee signature')}</div></main>`,
  });
  return { text: lines.join('\n'), html, days, services, released, covered, position, businessName };
}
