import type { PaperColumn } from '@/apps/korvel/services/printing/documents/paperTable';
import { formatAmount } from '@/platform/values/money';
import { clockSpanText } from '@/platform/values/timeTexts';
import type { Say } from './payLineText';
import { type PaperDay, type PayslipPaper, paperDate } from './payslipPaper';

type Amount = 'base' | 'overtime' | 'bonus' | 'deduction' | 'net';

export interface PayDayColumn extends PaperColumn<PaperDay> {
  id: 'date' | 'weekday' | 'times' | 'hours' | 'remarks' | Amount;
  cell(day: PaperDay): string;
  total?: string;
}

const signed = (amount: number) => formatAmount(amount).replace('-', '−');

/** The days of a payslip, as they stand on paper and on the screen. */
export function payDayColumns({ days, deductions, net }: PayslipPaper, say: Say): PayDayColumn[] {
  const sumOf = (id: Amount) => days.reduce((sum, day) => sum + day[id], 0);
  const money = (id: Amount, title: string, sum = sumOf(id)): PayDayColumn => ({
    id,
    title: say(title),
    align: 'right',
    cell: (day) => (day.isFree ? '—' : signed(day[id])),
    total: signed(sum),
  });
  return [
    { id: 'date', title: say('DATE'), cell: (day) => paperDate(day, say).day || say('Overall') },
    { id: 'weekday', title: say('DAY'), cell: (day) => paperDate(day, say).weekday },
    {
      id: 'times',
      title: say('TIME IN / OUT'),
      align: 'right',
      cell: ({ timeIn, timeOut }) => clockSpanText(timeIn, timeOut) || '—',
    },
    {
      id: 'hours',
      title: say('HOURS'),
      align: 'right',
      cell: ({ hours }) => (hours ? hours.toFixed(2) : '—'),
    },
    money('base', 'BASE RATE'),
    money('overtime', 'OT'),
    money('bonus', 'BONUS'),
    money('deduction', 'DEDUCTIONS', deductions),
    money('net', 'NET PAY', net),
    { id: 'remarks', title: say('REMARKS'), className: 'remarks', cell: ({ remarks }) => remarks },
  ];
}
