import type { ReactNode } from 'react';
import { StyleSheet } from 'react-native';
import type { DocumentFieldEdits } from '@/apps/korvel/services/printing/documents/documentFields';
import { ModalLayer } from '@/ui/ModalLayer';
import { colors, radii, shadows } from '@/ui/tokens';
import { DocumentPreview } from './DocumentPreview';

export interface HtmlDocumentPreviewModalProps {
  visible: boolean;
  title: string;
  html: string;
  onClose: () => void;
  /** The caller's own way to share the document as it was made. */
  onShare?: () => Promise<unknown>;
  onCsv?: () => void;
  shareEnabled?: boolean;
  editable?: boolean;
  /** Of a document whose figures follow from each other: its maker takes the changes, and makes it anew. */
  onEdited?: (edits: DocumentFieldEdits) => Promise<unknown>;
  /** One to a sheet, as large as its paper. */
  isSingle?: boolean;
  /** Told once it has gone to the printer: what is private leaves a trace. */
  onPrinted?: () => Promise<unknown>;
  /** The document as the app draws it: what is shared as a picture. */
  nativePreview?: ReactNode;
  /** The caller's controls, under the head. */
  toolbar?: ReactNode;
  /** What is done while one reads the document: at its side, under it on a phone. */
  beside?: ReactNode;
}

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
