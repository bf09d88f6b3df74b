import { Suspense, useEffect, useEffectEvent, useState } from 'react';
import { StyleSheet } from 'react-native';
import { useSafeAreaInsets } from 'react-native-safe-area-context';
import { leaveForms } from '@/apps/korvel/components/forms/unsavedChanges';
import { loadCompletion } from '@/apps/korvel/components/pos/completion/PosCompletionOverlay';
import { usePosLocalState } from '@/apps/korvel/components/pos/usePosLocalState';
import { posCartLineKey } from '@/apps/korvel/offline/pos/cartTotals';
import type { CartLine } from '@/apps/korvel/offline/pos/types';
import { useWindowRoom } from '@/platform/app/KeyboardRoom';
import { laterPart } from '@/platform/page/laterCode';
import { LoadingSpinner } from '@/ui/lists/LoadingSpinner';
import { ModalLayer } from '@/ui/ModalLayer';
import { breakpoints, colors, radii } from '@/ui/tokens';
import { type OpenSheet, SHEET_NAMES, type TillSheetProps } from './openSheet';

/** The shelf is drawn without them. Whoever can take money can also finish the sale: the one comes with the other. */
const sheets = laterPart(async () => {
  const [{ SheetContent }] = await Promise.all([import('./SheetContent'), loadCompletion()]);
  return SheetContent;
});
export const loadSheets = sheets.load;

/** These sheets show the cart's lines: without any there is nothing to see. */
const NEEDS_LINES: ReadonlyArray<OpenSheet['name'] | undefined> = [
  'cart',
  'line',
  'cancel',
  'adjustments',
  'payment',
  'advance',
];

/** The key that the line of a sheet has by now: another till may have changed it, or called it off, on the same bill. */
function useKeyNow(lines: readonly CartLine[], opened: string | undefined): string | undefined {
  const [known, setKnown] = useState<{ opened?: string; place?: string }>({});
  const placeOf = (line: CartLine) => line.place ?? posCartLineKey(line);
  const line =
    lines.find((each) => posCartLineKey(each) === opened) ??
    lines.find((each) => known.opened === opened && known.place === placeOf(each));
  const place = line && placeOf(line);
  if (place && (known.opened !== opened || known.place !== place)) setKnown({ opened, place });
  return line && posCartLineKey(line);
}

/** Whatever lies over the shelf: from the thumb up on a phone, in the middle elsewhere. */
export function TillSheet(props: TillSheetProps) {
  const { cart, open, onOpen, counter } = props;
  const { cart: lines } = usePosLocalState(cart);
  const { width, height } = useWindowRoom();
  const insets = useSafeAreaInsets();
  const isWide = width >= breakpoints.mobile;
  const isEmptied = lines.length === 0 && NEEDS_LINES.includes(open?.name);
  const lineKey = useKeyNow(lines, open?.lineKey);
  const isGone = open?.lineKey !== undefined && lineKey === undefined;
  const isHidden = isEmptied || isGone || (isWide && open?.name === 'cart');
  const forget = useEffectEvent(() => onOpen(isEmptied || !open?.from ? undefined : { name: open.from }));
  useEffect(() => {
    // Or it would come back with the next customer's first item.
    if (isEmptied || isGone) forget();
  }, [isEmptied, isGone]);
  const close = () => {
    if (!counter.isCompleting) leaveForms(() => onOpen(open?.from && { name: open.from }));
  };
  return (
    <ModalLayer
      visible={open !== undefined && !isHidden}
      animated={false}
      onClose={close}
      name={SHEET_NAMES[open?.name ?? 'cart']}
      closeName="Close"
      stageStyle={isWide ? undefined : styles.stage}
      style={[
        styles.card,
        isWide && open?.name === 'parked' && styles.board,
        { maxHeight: height * 0.94 },
        !isWide && [styles.sheet, { paddingBottom: insets.bottom }],
      ]}
    >
      <Suspense fallback={<LoadingSpinner />}>
        {open ? <sheets.Part {...props} open={{ ...open, lineKey }} onClose={close} isWide={isWide} /> : null}
      </Suspense>
      {open ? props.gate.pinPromptElement : null}
    </ModalLayer>
  );
}

const styles = StyleSheet.create({
  stage: { justifyContent: 'flex-end', padding: 0 },
  card: {
    width: '100%',
    maxWidth: 520,
    overflow: 'hidden',
    borderRadius: radii.xl,
    backgroundColor: colors.surface,
  },
  /** Tables side by side, as they stand in the room. */
  board: { maxWidth: 900 },
  sheet: { maxWidth: '100%', borderBottomLeftRadius: 0, borderBottomRightRadius: 0 },
});
