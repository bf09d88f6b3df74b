import Plus from 'lucide-react-native/icons/plus';
import { StyleSheet, useWindowDimensions, View } from 'react-native';
import { KitButton } from '@/ui/kit/KitButton';
import { useVisibleText } from '@/ui/language/useVisibleText';
import { Tappable } from '@/ui/Tappable';
import { breakpoints, colors, radii, sizing, spacing } from '@/ui/tokens';
import { SearchField, type SearchFieldProps } from './SearchField';

export interface FindOrAddProps extends SearchFieldProps {
  addLabel: string;
  /** Absent for whoever may not. */
  onAdd?: () => void;
}

/** Above a list: who looks for something in vain adds it. */
export function FindOrAdd({ addLabel, onAdd, ...search }: FindOrAddProps) {
  const say = useVisibleText();
  // A phone's line has no room for a search and a sentence.
  const isNarrow = useWindowDimensions().width < breakpoints.mobile;
  return (
    <View style={styles.line}>
      <View style={styles.search}>
        <SearchField {...search} />
      </View>
      {onAdd && isNarrow ? (
        <Tappable aria-label={say(addLabel)} onPress={onAdd} style={styles.add}>
          <Plus size={22} color={colors.textOnBrand} />
        </Tappable>
      ) : null}
      {onAdd && !isNarrow ? <KitButton label={addLabel} onPress={onAdd} /> : null}
    </View>
  );
}

const styles = StyleSheet.create({
  line: { flexDirection: 'row', gap: spacing.sm },
  search: { flex: 1, minWidth: 0 },
  add: {
    width: sizing.buttonHeight,
    height: sizing.buttonHeight,
    alignItems: 'center',
    justifyContent: 'center',
    borderRadius: radii.md,
    backgroundColor: colors.brand,
  },
});
