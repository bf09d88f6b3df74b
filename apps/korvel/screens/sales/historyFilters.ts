import type { FilterField } from '@/apps/korvel/components/lists/FilterFields';
import { DATE_RANGE_PRESETS, type PeriodChoice, periodOf } from '@/apps/korvel/services/sales/salePeriod';
import type { HistoryFilter, HistoryNames } from '@/apps/korvel/services/sales/salesHistory';

export const TRANSACTION_TABS = ['All', 'Sales', 'Refunds', 'Voids', 'Payments', 'Analytics'] as const;
export type TransactionTab = (typeof TRANSACTION_TABS)[number];

const KIND_OF_TAB: Partial<Record<TransactionTab, HistoryFilter['kind']>> = {
  Sales: 'sale',
  Refunds: 'refund',
  Voids: 'void',
};

const ALL = 'all';
const PAID = [
  { key: ALL, label: 'All payment statuses' },
  { key: 'whole', label: 'Paid' },
  { key: 'part', label: 'Partially paid' },
  { key: 'nothing', label: 'Unpaid / COD' },
  { key: 'check', label: 'Pending check' },
  { key: 'bounced', label: 'Bounced check' },
];
const BY = [
  { key: ALL, label: 'Pickup and delivery' },
  { key: 'pickup', label: 'Pickup' },
  { key: 'delivery', label: 'Delivery' },
];

export const START_FILTERS = {
  search: '',
  preset: '30d',
  from: '',
  to: '',
  customer: ALL,
  project: ALL,
  technician: ALL,
  paid: ALL,
  by: ALL,
};
export type HistoryFilters = typeof START_FILTERS;

export const periodChoiceOf = ({ preset, from, to }: HistoryFilters): PeriodChoice => ({
  preset: preset as PeriodChoice['preset'],
  from,
  to,
});

const chosen = <T extends string>(key: string): T | undefined => (key === ALL ? undefined : (key as T));

/** Made anew for each page: at midnight, today is another day. Null while the dates make no sense. */
export function historyFilterOf(
  tab: TransactionTab,
  filters: HistoryFilters,
  { sellsForProjects, customerId }: { sellsForProjects: boolean; customerId?: string },
): HistoryFilter | null {
  const period = periodOf(periodChoiceOf(filters));
  return (
    period && {
      period,
      search: filters.search,
      kind: KIND_OF_TAB[tab],
      customerId,
      customer: chosen(filters.customer),
      project: chosen(filters.project),
      technician: chosen(filters.technician),
      paid: sellsForProjects ? chosen(filters.paid) : undefined,
      by: sellsForProjects ? chosen(filters.by) : undefined,
    }
  );
}

type Field = FilterField<keyof HistoryFilters>;

export const periodFieldsOf = ({ preset }: HistoryFilters): Field[] => [
  { name: 'preset', label: 'Date range', kind: 'choice', options: DATE_RANGE_PRESETS },
  ...(preset === 'custom'
    ? ([
        { name: 'from', label: 'Choose start date', kind: 'date' },
        { name: 'to', label: 'Choose end date', kind: 'date' },
      ] as const)
    : []),
];

export function filterFieldsOf(
  filters: HistoryFilters,
  names: HistoryNames | undefined,
  sellsForProjects: boolean,
): Field[] {
  /** Where nobody is named there is nobody to choose. */
  const choiceOf = (
    name: 'customer' | 'project' | 'technician',
    label: string,
    all: string,
    options: readonly string[] = [],
  ): Field[] =>
    options.length === 0 && filters[name] === ALL
      ? []
      : [
          {
            name,
            label,
            kind: 'choice',
            options: [{ key: ALL, label: all }, ...options.map((key) => ({ key, label: key, isName: true }))],
          },
        ];
  return [
    {
      name: 'search',
      // Only some trades name who did the work.
      label: names?.technicians.length ? 'Item, customer, technician' : 'Item, customer, amount',
      kind: 'text',
    },
    ...periodFieldsOf(filters),
    ...choiceOf('customer', 'Customer', 'All customers', names?.customers),
    ...(sellsForProjects ? choiceOf('project', 'Project', 'All projects', names?.projects) : []),
    ...choiceOf('technician', 'Technician', 'All technicians', names?.technicians),
    ...(sellsForProjects
      ? ([
          { name: 'paid', label: 'Payment status', kind: 'choice', options: PAID },
          { name: 'by', label: 'Fulfilment', kind: 'choice', options: BY },
        ] as const)
      : []),
  ];
}
