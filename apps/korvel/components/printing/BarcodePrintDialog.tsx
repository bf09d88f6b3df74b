import Printer from 'lucide-react-native/icons/printer';
import X from 'lucide-react-native/icons/x';
import type { ReactNode } from 'react';
import { StyleSheet, View } from 'react-native';
import { fillText } from '@/platform/values/filledText';
import { AppText } from '@/ui/AppText';
import { atoms } from '@/ui/atoms';
import { KitButton } from '@/ui/kit/KitButton';
import { ModalLayer } from '@/ui/ModalLayer';
import { Tappable } from '@/ui/Tappable';
import { colors, radii, shadows, spacing } from '@/ui/tokens';

const PAPERS = ['58mm', '80mm', 'A4'] as const;

export type LoadedPaper = (typeof PAPERS)[number];

export interface BarcodePrintDialogProps {
  visible: boolean;
  productName?: string;
  onClose: () => void;
  /** The caller hides the dialog and prints. */
  onPrint: (paper: LoadedPaper) => void;
  /** Asks what else has to be known before: how many labels, say. */
  children?: ReactNode;
}

/** Which paper is loaded, before the label of a product is printed. */
export function BarcodePrintDialog(props: BarcodePrintDialogProps) {
  const { visible, productName, onClose, onPrint, children } = props;
  return (
    <ModalLayer
      visible={visible}
      onClose={onClose}
      name="Print barcode"
      closeName="Close barcode print dialog"
      style={styles.card}
    >
      <View style={atoms.lineMd}>
        <View style={styles.mark}>
          <Printer size={20} color={colors.brand} />
        </View>
        <View style={atoms.fill}>
          <AppText role="heading" variant="heading">
            Print barcode
          </AppText>
          <AppText muted variant="caption" numberOfLines={2} translate={!productName}>
            {productName || 'Selected product'}
          </AppText>
        </View>
        <Tappable aria-label="Close" onPress={onClose} hitSlop={10} style={styles.close}>
          <X size={20} color={colors.textMuted} />
        </Tappable>
      </View>
      <AppText muted>Choose the loaded paper. Thermal labels print immediately.</AppText>
      {children}
      {PAPERS.map((paper) => (
        <KitButton
          key={paper}
          tone="secondary"
          label={fillText('{paper} · Print now', { paper })}
          icon={<Printer size={18} color={colors.brand} />}
          onPress={() => onPrint(paper)}
        />
      ))}
      <KitButton tone="quiet" label="Cancel" onPress={onClose} />
    </ModalLayer>
  );
}

const styles = StyleSheet.create({
  card: {
    width: '100%',
    maxWidth: 430,
    gap: spacing.md,
    padding: spacing.lg,
    borderRadius: radii.xl,
    backgroundColor: colors.surface,
    ...shadows.card,
  },
  mark: {
    width: 40,
    height: 40,
    alignItems: 'center',
    justifyContent: 'center',
    borderRadius: radii.md,
    backgroundColor: colors.accentSoft,
  },
  close: { width: 32, height: 32, alignItems: 'center', justifyContent: 'center' },
});
