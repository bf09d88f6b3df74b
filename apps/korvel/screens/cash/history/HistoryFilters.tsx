import { useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { FilterFields } from '@/apps/korvel/components/lists/FilterFields';
import { DESTINATIONS } from '@/apps/korvel/screens/cash/remittance/RecipientFields';
import { philippineBusinessDate } from '@/platform/values/businessDate';
import { fillText } from '@/platform/values/filledText';
import { AppText } from '@/ui/AppText';
import { AdaptiveOptionSelector } from '@/ui/forms/AdaptiveOptionSelector';
import { KeyboardSafeFormModal } from '@/ui/forms/KeyboardSafeFormModal';
import { KitButton } from '@/ui/kit/KitButton';
import { colors, fontWeight, spacing } from '@/ui/tokens';

export const ALL = 'all';
const SHOWN_MS = 30 * 24 * 60 * 60 * 1000;

const NO_CHOICE = { cashier: ALL, status: ALL, difference: ALL, destination: ALL };

export type HistoryFilterValues = { search: string; from: string; to: string } & typeof NO_CHOICE;

/** The last month, or all that waits for a decision. */
export const firstFilters = (onlyPending: boolean): HistoryFilterValues => ({
  ...NO_CHOICE,
  search: '',
  from: onlyPending ? '' : philippineBusinessDate(Date.now() - SHOWN_MS),
  to: '',
  status: onlyPending ? 'pending_owner_approval' : ALL,
});

const ALWAYS_SHOWN = [
  { name: 'search', label: 'Search date, amount, cashier, or reference…', kind: 'text' },
  { name: 'from', label: 'From', kind: 'date' },
  { name: 'to', label: 'To', kind: 'date' },
] as const;

const STATUSES = [
  { key: ALL, label: 'All statuses' },
  { key: 'pending_owner_approval', label: 'Pending owner approval' },
  { key: 'approved', label: 'Approved' },
  { key: 'rejected', label: 'Rejected' },
  { key: 'voided_duplicate', label: 'Duplicate corrected' },
];

const DIFFERENCES = [
  { key: ALL, label: 'With and without difference' },
  { key: 'balanced', label: 'Balanced' },
  { key: 'shortage', label: 'Shortage' },
  { key: 'overage', label: 'Overage' },
];

export interface HistoryFiltersProps {
  filters: HistoryFilterValues;
  onChange: (filters: HistoryFilterValues) => void;
  /** None for a cashier, who sees the own hand-overs. */
  cashiers: ReadonlyArray<{ id: string; name: string }>;
  hasDifferences: boolean;
}

/** Search and dates at hand, the choices behind a button: a phone has no room for seven fields above a list. */
export function HistoryFilters({ filters, onChange, cashiers, hasDifferences }: HistoryFiltersProps) {
  const [isOpen, setIsOpen] = useState(false);
  const names = Object.keys(NO_CHOICE) as Array<keyof typeof NO_CHOICE>;
  const chosen = names.filter((name) => filters[name] !== ALL).length;

  const fields = [
    ...(cashiers.length > 0
      ? [
          {
            name: 'cashier',
            label: 'Cashier',
            options: [
              { key: ALL, label: 'All cashiers' },
              ...cashiers.map(({ id, name }) => ({ key: id, label: name })),
            ],
          } as const,
        ]
      : []),
    { name: 'status', label: 'Status', options: STATUSES } as const,
    ...(hasDifferences ? [{ name: 'difference', label: 'Difference', options: DIFFERENCES } as const] : []),
    {
      name: 'destination',
      label: 'Destination',
      options: [{ key: ALL, label: 'All destinations' }, ...DESTINATIONS],
    } as const,
  ];

  return (
    <>
      <FilterFields fields={ALWAYS_SHOWN} values={filters} onChange={onChange}>
        <KitButton
          label={chosen ? fillText('Filters · {count} active', { count: chosen }) : 'Filters'}
          tone="secondary"
          onPress={() => setIsOpen(true)}
        />
      </FilterFields>
      <KeyboardSafeFormModal
        visible={isOpen}
        title="History filters"
        onClose={() => setIsOpen(false)}
        footer={
          <View style={styles.buttons}>
            <KitButton
              label="Clear all filters"
              tone="secondary"
              disabled={chosen === 0}
              onPress={() => onChange({ ...filters, ...NO_CHOICE })}
              style={styles.grow}
            />
            <KitButton label="Apply filters" onPress={() => setIsOpen(false)} style={styles.grow} />
          </View>
        }
      >
        <View style={styles.fields}>
          {fields.map(({ name, label, options }) => (
            <View key={name} style={styles.field}>
              <AppText style={styles.label}>{label}</AppText>
              <AdaptiveOptionSelector
                accessibilityLabel={label}
                options={options}
                selectedKey={filters[name]}
                onSelect={(key) => onChange({ ...filters, [name]: key })}
              />
            </View>
          ))}
        </View>
      </KeyboardSafeFormModal>
    </>
  );
}

const styles = StyleSheet.create({
  fields: { gap: spacing.lg },
  field: { gap: spacing.sm },
  label: { color: colors.text, fontWeight: fontWeight.semibold },
  buttons: { flex: 1, flexDirection: 'row', gap: spacing.md },
  grow: { flex: 1 },
});
