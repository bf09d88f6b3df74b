import { StyleSheet } from 'react-native';
import { TillAlert } from '@/apps/korvel/screens/pos/TillAlert';
import { fillText } from '@/platform/values/filledText';
import { AppText } from '@/ui/AppText';
import { X } from '@/ui/icons/lineIcons';
import { KitButton } from '@/ui/kit/KitButton';
import { Tappable } from '@/ui/Tappable';
import { colors, spacing } from '@/ui/tokens';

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
    <TillAlert
      title={
        codes.length > 1
          ? fillText('{count} barcodes not found', { count: codes.length })
          : 'Barcode not found'
      }
      acts={
        <>
          {onAdd ? (
            <KitButton compact tone="secondary" label="Add product" onPress={() => onAdd(code)} />
          ) : null}
          <Tappable aria-label="Keep Scanning" onPress={() => onForget(code)} style={styles.close}>
            <X size={20} color={colors.danger} />
          </Tappable>
        </>
      }
    >
      <AppText translate={false} selectable numberOfLines={1}>
        {code}
      </AppText>
    </TillAlert>
  );
}

const styles = StyleSheet.create({
  // The button reaches to the edge, where a thumb finds it.
  close: { width: 44, height: 44, marginRight: -spacing.md, alignItems: 'center', justifyContent: 'center' },
});
