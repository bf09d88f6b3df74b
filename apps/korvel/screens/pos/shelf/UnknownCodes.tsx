import { CloseAlert, TillAlert } from '@/apps/korvel/screens/pos/TillAlert';
import { fillText } from '@/platform/values/filledText';
import { AppText } from '@/ui/AppText';
import { KitButton } from '@/ui/kit/KitButton';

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
          <CloseAlert name="Keep Scanning" onPress={() => onForget(code)} />
        </>
      }
    >
      <AppText translate={false} selectable numberOfLines={1}>
        {code}
      </AppText>
    </TillAlert>
  );
}
