import { StyleSheet } from 'react-native';
import { ModalLayer } from '@/ui/ModalLayer';
import { colors, radii, shadows } from '@/ui/tokens';
import type { HtmlDocumentPreviewModalProps } from './DocumentPreview';
import { DocumentPreview } from './DocumentPreview';

/** A document before it leaves the device: to read, correct, print and share. */
export function HtmlDocumentPreviewModal({ visible, ...document }: HtmlDocumentPreviewModalProps) {
  const { title, html, onClose } = document;
  return (
    <ModalLayer
      visible={visible}
      onClose={onClose}
      name={title}
      closeName="Close document preview"
      style={styles.card}
    >
      {visible ? <DocumentPreview key={title + html} {...document} /> : null}
    </ModalLayer>
  );
}

const styles = StyleSheet.create({
  card: {
    width: '100%',
    maxWidth: 1180,
    height: '94%',
    borderRadius: radii.xl,
    overflow: 'hidden',
    backgroundColor: colors.surface,
    ...shadows.card,
  },
});
