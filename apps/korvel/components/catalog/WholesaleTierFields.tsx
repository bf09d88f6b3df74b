import Plus from 'lucide-react-native/icons/plus';
import X from 'lucide-react-native/icons/x';
import { StyleSheet, View } from 'react-native';
import { newTierRow, type WholesaleTierRow } from '@/apps/korvel/services/catalog/productEditorValue';
import { fillText } from '@/platform/values/filledText';
import { AppText } from '@/ui/AppText';
import { TextField } from '@/ui/forms/TextField';
import { KitButton } from '@/ui/kit/KitButton';
import { useVisibleText } from '@/ui/language/useVisibleText';
import { Tappable } from '@/ui/Tappable';
import { colors, radii, spacing } from '@/ui/tokens';

export interface WholesaleTierFieldsProps {
  rows: readonly WholesaleTierRow[];
  onChange: (rows: WholesaleTierRow[]) => void;
  /** Of the product: what a tier counts in unless it says otherwise. */
  unit: string;
  disabled?: boolean;
}

const fields = [
  { name: 'minQuantity', label: 'Minimum qty', placeholder: '12' },
  { name: 'unitPrice', label: 'Unit price', placeholder: '0.00' },
  { name: 'unitLabel', label: 'Unit label', placeholder: 'pcs' },
  { name: 'baseUnitQuantity', label: 'Base qty / unit', placeholder: '1' },
] as const;

/** The bulk prices of a product, a card each. Whoever saves checks them. */
export function WholesaleTierFields({ rows, onChange, unit, disabled }: WholesaleTierFieldsProps) {
  const say = useVisibleText();
  const edit = (id: string, name: (typeof fields)[number]['name'], text: string) =>
    onChange(rows.map((row) => (row.id === id ? { ...row, [name]: text } : row)));

  return (
    <View style={styles.column}>
      <AppText muted variant="caption">
        {rows.length > 0
          ? 'POS applies the best eligible bulk price.'
          : 'Add a tier only when this product has a wholesale price.'}
      </AppText>
      {rows.map((row, index) => {
        const position = index + 1;
        return (
          <View key={row.id} style={styles.tier}>
            <View style={styles.fields}>
              {fields.map(({ name, label, placeholder }) => (
                <View key={name} style={styles.field}>
                  <TextField
                    label={label}
                    aria-label={fillText('Wholesale tier {position} {label}', {
                      position,
                      label: say(label),
                    })}
                    placeholder={placeholder}
                    value={row[name] ?? ''}
                    onChangeText={(text) => edit(row.id, name, text)}
                    inputMode={name === 'unitLabel' ? 'text' : 'decimal'}
                    disabled={disabled}
                  />
                </View>
              ))}
            </View>
            <Tappable
              aria-label={fillText('Remove wholesale tier {position}', { position })}
              disabled={disabled}
              hitSlop={8}
              onPress={() => onChange(rows.filter(({ id }) => id !== row.id))}
              style={styles.remove}
            >
              <X size={18} color={colors.danger} />
            </Tappable>
          </View>
        );
      })}
      <KitButton
        compact
        tone="secondary"
        label="Add tier"
        icon={<Plus size={16} color={colors.brand} />}
        disabled={disabled}
        onPress={() => onChange([...rows, newTierRow(unit)])}
        style={styles.add}
      />
    </View>
  );
}

const styles = StyleSheet.create({
  column: { gap: spacing.sm },
  tier: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: spacing.sm,
    padding: spacing.sm,
    borderRadius: radii.md,
    backgroundColor: colors.surfaceSubtle,
  },
  fields: { flex: 1, flexDirection: 'row', flexWrap: 'wrap', gap: spacing.sm },
  field: { flexGrow: 1, flexBasis: 108, minWidth: 0 },
  remove: { padding: 4 },
  add: { alignSelf: 'flex-start' },
});
