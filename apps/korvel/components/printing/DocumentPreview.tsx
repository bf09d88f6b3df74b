import Ellipsis from 'lucide-react-native/icons/ellipsis';
import X from 'lucide-react-native/icons/x';
import type { ReactNode } from 'react';
import { useRef, useState } from 'react';
import { ScrollView, StyleSheet, useWindowDimensions, View } from 'react-native';
import { useLoaded } from '@/apps/korvel/components/sync/useLoaded';
import {
  loadDocumentEdits,
  saveDocumentEdits,
} from '@/apps/korvel/services/printing/documents/documentEdits';
import {
  applyDocumentFieldEdits,
  type DocumentFieldEdits,
  documentFields,
  documentPlace,
  isInternalDocument,
} from '@/apps/korvel/services/printing/documents/documentFields';
import {
  isLandscape,
  isReadableTwice,
  printableHtml,
  refusesTwoCopies,
} from '@/apps/korvel/services/printing/documents/printableHtml';
import { shareGeneratedFile } from '@/apps/korvel/services/printing/documents/shareGeneratedFile';
import { exportHtmlPdf } from '@/apps/korvel/services/printing/tableExports';
import { notify } from '@/platform/device/dialogs';
import { HtmlPage, showsHtmlPages } from '@/platform/page/HtmlPage';
import { printHtml } from '@/platform/paper/print';
import { pageSizeOf } from '@/platform/paper/printPage';
import { AppText } from '@/ui/AppText';
import { atoms } from '@/ui/atoms';
import { KitButton } from '@/ui/kit/KitButton';
import { ChoiceMenu } from '@/ui/lists/ChoiceMenu';
import { Tappable } from '@/ui/Tappable';
import { colors, spacing } from '@/ui/tokens';
import { useAction } from '@/ui/useAction';
import { DocumentFieldsForm } from './DocumentFieldsForm';
import { DocumentSheet } from './DocumentSheet';
import { LazyViewShot, type ViewCapture } from './LazyViewShot';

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
  /** Takes the changes of a document whose figures follow from each other, and makes it anew. */
  onEdited?: (edits: DocumentFieldEdits) => Promise<unknown>;
  /** One to a sheet, as large as its paper. */
  isSingle?: boolean;
  /** Told once it has gone to the printer: what is private leaves a trace. */
  onPrinted?: () => Promise<unknown>;
  /** The document as the app draws it, with what somebody has changed in it, where its words alone don't do. */
  nativePreview?: ReactNode | ((edits: DocumentFieldEdits) => ReactNode);
  /** The caller's controls, under the head. */
  toolbar?: ReactNode;
  /** Stands at the document's side, for what is done while one reads it; under it on a phone. */
  beside?: ReactNode;
}

/** The width of A4 paper in a printer's points. */
const A4_WIDTH = 595;

export function DocumentPreview({
  title,
  html,
  onClose,
  onShare,
  onCsv,
  shareEnabled = false,
  editable = false,
  onEdited,
  isSingle = false,
  onPrinted,
  nativePreview,
  toolbar,
  beside,
}: Omit<HtmlDocumentPreviewModalProps, 'visible'>) {
  const stored = useLoaded({ of: html, load: async () => (onEdited ? {} : loadDocumentEdits(html)) });
  const [saved, setSaved] = useState<DocumentFieldEdits>();
  const [draft, setDraft] = useState<DocumentFieldEdits>();
  const isInternal = isInternalDocument(html);
  // The second copy is the customer's.
  const mayCopy = !isSingle && !isInternal && !refusesTwoCopies(title);
  const [isTwice, setIsTwice] = useState(mayCopy && isReadableTwice(html));
  const [isMenuOpen, setIsMenuOpen] = useState(false);
  const shot = useRef<ViewCapture>(null);
  const { action, act } = useAction<'print' | 'share' | 'save'>();

  const edits = saved ?? stored.value ?? {};
  const shown = applyDocumentFieldEdits(html, edits);
  const fields = documentFields(html).filter(
    ({ key }, index, all) => all.findIndex((other) => other.key === key) === index,
  );
  const isEditing = draft !== undefined;
  const drawn =
    (typeof nativePreview === 'function' ? nativePreview(edits) : nativePreview) ??
    (showsHtmlPages ? null : <DocumentSheet html={shown} />);

  const run = (name: 'print' | 'share' | 'save', failure: string, work: () => Promise<unknown>) => () => {
    setIsMenuOpen(false);
    void act(name, () =>
      work().catch((error) => notify(failure, (error instanceof Error && error.message) || 'Try again.')),
    );
  };
  const printOrSave = run('print', 'Document unavailable', async () => {
    await printHtml(isTwice ? printableHtml(shown) : shown);
    await onPrinted?.();
  });
  const shareCurrent = run('share', 'Sharing unavailable', async () => {
    if (onShare && Object.keys(edits).length === 0) await onShare();
    else await exportHtmlPdf(title, shown);
  });
  const shareImageCurrent = run('share', 'Image unavailable', async () => {
    if (!shot.current?.capture) throw new Error('The picture is not ready yet. Try again in a moment.');
    const uri = await shot.current.capture();
    await shareGeneratedFile({ uri, fileName: title, mimeType: 'image/png', title: `Share ${title}` });
  });
  const saveEdits = run('save', 'Edits not saved', async () => {
    if (!draft) return;
    if (onEdited) await onEdited(draft);
    else {
      await saveDocumentEdits(html, draft);
      setSaved(draft);
    }
    setDraft(undefined);
  });

  const isNarrow = useWindowDimensions().width < 760;
  const corner = (
    <View style={styles.corner}>
      {!isInternal && (onShare || shareEnabled || editable) ? (
        <Tappable
          aria-label="More document actions"
          disabled={isEditing || action !== null}
          onPress={() => setIsMenuOpen(true)}
          style={atoms.touch}
        >
          <Ellipsis size={20} color={colors.text} />
        </Tappable>
      ) : null}
      <Tappable aria-label="Close document preview" onPress={onClose} style={atoms.touch}>
        <X size={20} color={colors.text} />
      </Tappable>
    </View>
  );
  const subtitle = isTwice
    ? 'A4 preview · 2 copies'
    : isLandscape(shown)
      ? 'A4 landscape preview'
      : pageSizeOf(shown).width < A4_WIDTH
        ? 'A5 preview'
        : 'A4 portrait preview';

  return (
    <>
      <View style={styles.head}>
        <View style={styles.words}>
          <AppText role="heading" variant="heading" numberOfLines={1} adjustsFontSizeToFit>
            {title}
          </AppText>
          <AppText muted variant="caption">
            {subtitle}
          </AppText>
        </View>
        {isNarrow ? corner : null}
        <View style={[styles.actions, isNarrow && styles.wholeRow]}>
          {onCsv ? <KitButton compact tone="quiet" label="CSV" disabled={isEditing} onPress={onCsv} /> : null}
          {mayCopy ? (
            <Tappable
              role="switch"
              aria-checked={isTwice}
              aria-label="Copies per A4 page"
              onPress={() => setIsTwice(!isTwice)}
              style={[styles.copies, isTwice && styles.copiesOn]}
            >
              <AppText translate={false}>{isTwice ? '✓ 2× A4' : '1× A4'}</AppText>
            </Tappable>
          ) : null}
          {editable && fields.length > 0 ? (
            <KitButton
              compact
              tone="secondary"
              label={action === 'save' ? 'Saving…' : isEditing ? 'Save' : 'Edit'}
              disabled={action === 'save'}
              onPress={isEditing ? saveEdits : () => setDraft(edits)}
            />
          ) : null}
          <KitButton
            compact
            label="Print / PDF"
            busy={action === 'print'}
            disabled={isEditing}
            onPress={printOrSave}
          />
        </View>
        {isNarrow ? null : corner}
      </View>
      {toolbar ? <View style={styles.toolbar}>{toolbar}</View> : null}
      <View style={[atoms.sides, isNarrow && styles.partsNarrow]}>
        <View style={styles.body}>
          {draft ? (
            <DocumentFieldsForm
              fields={fields}
              edits={draft}
              onChange={setDraft}
              place={documentPlace(html)}
            />
          ) : drawn ? (
            <ScrollView contentContainerStyle={styles.stage}>
              <LazyViewShot ref={shot} options={{ format: 'png', quality: 1 }}>
                {drawn}
              </LazyViewShot>
            </ScrollView>
          ) : (
            <HtmlPage html={shown} title={title} />
          )}
        </View>
        {beside && !isEditing ? (
          <ScrollView
            style={isNarrow ? styles.under : styles.beside}
            contentContainerStyle={styles.besideContent}
          >
            {beside}
          </ScrollView>
        ) : null}
      </View>
      <ChoiceMenu
        visible={isMenuOpen}
        title="More document actions"
        closeName="Close menu"
        onClose={() => setIsMenuOpen(false)}
        choices={[
          { key: 'share', label: 'Email / Share', onPress: shareCurrent },
          // There is a picture only of what the app has drawn.
          ...(drawn ? [{ key: 'image', label: 'Image / Share', onPress: shareImageCurrent }] : []),
        ]}
      />
    </>
  );
}

const styles = StyleSheet.create({
  head: {
    flexDirection: 'row',
    flexWrap: 'wrap',
    alignItems: 'center',
    gap: spacing.sm,
    padding: spacing.md,
    borderBottomWidth: 1,
    borderBottomColor: colors.border,
  },
  words: { flexGrow: 1, flexShrink: 1, flexBasis: 0, minWidth: 0 },
  actions: { flexDirection: 'row', flexWrap: 'wrap', alignItems: 'center', gap: spacing.xs },
  corner: { flexDirection: 'row' },
  wholeRow: { flexBasis: '100%' },
  copies: {
    minHeight: 44,
    justifyContent: 'center',
    paddingHorizontal: spacing.md,
    borderRadius: 12,
    borderWidth: 1,
    borderColor: colors.border,
  },
  copiesOn: { borderColor: colors.borderStrong, backgroundColor: colors.accentSoft },
  toolbar: { padding: spacing.md, borderBottomWidth: 1, borderBottomColor: colors.border },
  partsNarrow: { flexDirection: 'column' },
  beside: { flexGrow: 0, width: 360, borderLeftWidth: 1, borderLeftColor: colors.border },
  under: { flexGrow: 0, maxHeight: '45%', borderTopWidth: 1, borderTopColor: colors.border },
  besideContent: { gap: spacing.sm, padding: spacing.md },
  body: { flex: 1, backgroundColor: colors.surfaceSubtle },
  stage: { flexGrow: 1, alignItems: 'center', padding: spacing.lg },
});
