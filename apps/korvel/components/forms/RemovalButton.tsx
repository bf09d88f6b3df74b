import { StyleSheet } from 'react-native';
import { KitButton } from '@/ui/kit/KitButton';
import { colors } from '@/ui/tokens';
import { type Removal, useRemoval } from './useRemoval';

interface RemovalButtonProps extends Removal {
  label?: string;
  /** Names one of several that read the same. */
  accessibilityLabel?: string;
  /** Where the button says more than the question's own. */
  confirmLabel?: string;
}

/** Stands beside an entry, or below the fields of its form, and takes it away. */
export function RemovalButton({
  label = 'Delete',
  accessibilityLabel,
  confirmLabel = label,
  ...removal
}: RemovalButtonProps) {
  const { isBusy, ask } = useRemoval(confirmLabel, removal);
  return (
    <KitButton
      compact
      tone="quiet"
      accent={colors.danger}
      label={label}
      accessibilityLabel={accessibilityLabel}
      busy={isBusy}
      onPress={ask}
      style={styles.start}
    />
  );
}

const styles = StyleSheet.create({ start: { alignSelf: 'flex-start' } });
