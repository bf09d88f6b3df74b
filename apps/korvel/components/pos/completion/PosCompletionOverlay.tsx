import { Suspense } from 'react';
import { StyleSheet, View } from 'react-native';
import { useSafeAreaInsets } from 'react-native-safe-area-context';
import { loadTillWork } from '@/apps/korvel/components/pos/loadTillWork';
import { useWindowRoom } from '@/platform/app/KeyboardRoom';
import { laterPart } from '@/platform/page/laterCode';
import { roundMoney } from '@/platform/values/money';
import { useGuidedTarget } from '@/ui/context/guidedWalkthrough';
import { LoadingSpinner } from '@/ui/lists/LoadingSpinner';
import { ModalLayer } from '@/ui/ModalLayer';
import { breakpoints, colors, radii, shadows } from '@/ui/tokens';
import type { CompletionPanelProps } from './CompletedSale';

/** No till needs this code before its first sale. */
const completion = laterPart(async () => {
  const [{ CompletionPanel }] = await Promise.all([import('./CompletionPanel'), loadTillWork()]);
  return CompletionPanel;
});
export const loadCompletion = completion.load;

export interface PosCompletionOverlayProps extends Omit<CompletionPanelProps, 'tx' | 'change'> {
  visible: boolean;
  tx?: CompletionPanelProps['tx'] | null;
}

/** The finished sale, over the sale screen. Whatever closes it starts the next one. */
export function PosCompletionOverlay({ visible, tx, ...panel }: PosCompletionOverlayProps) {
  const { width, height } = useWindowRoom();
  const insets = useSafeAreaInsets();
  const { ref, onLayout } = useGuidedTarget('pos:receipt');
  if (!tx) return null;
  const isNarrow = width < breakpoints.mobile;
  return (
    <ModalLayer
      visible={visible}
      animated={false}
      onClose={panel.onNewSale}
      name="Sale complete"
      closeName="Close and start new sale"
      stageStyle={isNarrow && styles.sheetStage}
      style={[
        styles.card,
        isNarrow
          ? [styles.sheet, { maxHeight: height * 0.94, paddingBottom: insets.bottom }]
          : { maxHeight: height * 0.88 },
      ]}
    >
      <View ref={ref} onLayout={onLayout} style={styles.content}>
        <Suspense fallback={<LoadingSpinner />}>
          <completion.Part key={tx.id} {...panel} tx={tx} change={roundMoney(panel.tendered - tx.total)} />
        </Suspense>
      </View>
    </ModalLayer>
  );
}

const styles = StyleSheet.create({
  // Within reach of a thumb.
  sheetStage: { justifyContent: 'flex-end', padding: 0 },
  card: {
    ...shadows.card,
    width: '100%',
    maxWidth: 560,
    overflow: 'hidden',
    borderRadius: radii.xl,
    backgroundColor: colors.surface,
  },
  sheet: { maxWidth: '100%', borderBottomLeftRadius: 0, borderBottomRightRadius: 0 },
  content: { flexShrink: 1 },
});
