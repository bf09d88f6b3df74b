import type { ReactNode } from 'react';
import { StyleSheet } from 'react-native';
import { PanelFrame } from '@/apps/korvel/components/pos/completion/PanelFrame';
import { ModalLayer } from '@/ui/ModalLayer';
import { colors, radii } from '@/ui/tokens';
import type { TypedTexts } from '@/ui/typedTexts';

export interface DetailsDialogProps {
  title: string;
  subtitle?: string;
  asTyped?: TypedTexts;
  /** The name that a screen reader says, where the title is only a number. */
  name?: string;
  onClose: () => void;
  children: ReactNode;
}

/** Something to read, on a card over the page that is no taller than it has to be. */
export const DetailsDialog = ({
  title,
  subtitle,
  asTyped,
  name = title,
  onClose,
  children,
}: DetailsDialogProps) => (
  <ModalLayer visible onClose={onClose} name={name} closeName="Close details" style={styles.card}>
    <PanelFrame title={title} subtitle={subtitle} asTyped={asTyped} onClose={onClose}>
      {children}
    </PanelFrame>
  </ModalLayer>
);

const styles = StyleSheet.create({
  card: {
    width: '100%',
    maxWidth: 480,
    maxHeight: '92%',
    borderRadius: radii.xl,
    backgroundColor: colors.surface,
    overflow: 'hidden',
  },
});
