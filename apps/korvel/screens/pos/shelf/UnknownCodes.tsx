import { StyleSheet, View } from 'react-native';
import { fillText } from '@/platform/values/filledText';
import { AppText } from '@/ui/AppText';
import { atoms } from '@/ui/atoms';
import { X } from '@/ui/icons/lineIcons';
import { KitButton } from '@/ui/kit/KitButton';
import { Tappable } from '@/ui/Tappable';
import { colors, fontWeight, radii, spacing } from '@/ui/tokens';

interface UnknownCodesProps {
  /** Newest first. */
  codes: readonly string[];
  onForget: (code: string) => void;
  /** Absent for those who may add no product. */
  onAdd?: (code: string) => void;
}

/** Scanned, and not in the cart: it stays in sight until somebody has seen to it, and holds up no further scan. */
export function UnknownCodes({ codes, onForget, onAdd }: UnknownCodesProps) {
  const [code] = codes;
  if (!code) return null;
  return (
    <View aria-live="assertive" style={styles.notice}>
      <View style={atoms.fill}>
        <AppText style={styles.title}>
          {codes.length > 1
            ? fillText('{count} barcodes not found', { count: codes.length })
            : 'Barcode not found'}
        </AppText>
        <AppText translate={false} selectable numberOfLines={1}>
          {code}
        </AppText>
      </View>
      {onAdd ? <KitButton compact tone="secondary" label="Add product" onPress={() => onAdd(code)} /> : null}
      <Tappable aria-label="Keep Scanning" onPress={() => onForget(code)} style={styles.close}>
        <X size={20} color={colors.danger} />
      </Tappable>
    </View>
  );
}

const styles = StyleSheet.create({
  notice: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: spacing.sm,
    paddingLeft: spacing.md,
    paddingVertical: 4,
    borderRadius: radii.md,
    backgroundColor: colors.dangerSoft,
  },
  title: { color: colors.danger, fontWeight: fontWeight.bold },
  close: { width: 44, height: 44, alignItems: 'center', justifyContent: 'center' },
});
