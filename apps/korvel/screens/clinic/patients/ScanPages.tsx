import ArrowDown from 'lucide-react-native/icons/arrow-down';
import ArrowUp from 'lucide-react-native/icons/arrow-up';
import { useEffect, useRef, useState } from 'react';
import { Image, StyleSheet, View } from 'react-native';
import { sayFailure } from '@/apps/korvel/components/forms/sayFailure';
import { useUnsavedChanges } from '@/apps/korvel/components/forms/unsavedChanges';
import { addFile } from '@/apps/korvel/services/clinic/medicalRecords';
import type { Patient } from '@/apps/korvel/services/clinic/patients';
import { scanPdf } from '@/apps/korvel/services/clinic/scanPdf';
import { notify } from '@/platform/device/dialogs';
import { type PickedImage, pickImage, pickImages, transformImage } from '@/platform/paper/images';
import { readBytes, remove } from '@/platform/storage/files';
import { philippineBusinessDate } from '@/platform/values/businessDate';
import { fillText } from '@/platform/values/filledText';
import { newUuid } from '@/platform/values/newUuid';
import { AppText } from '@/ui/AppText';
import { atoms } from '@/ui/atoms';
import { KeyboardSafeFormModal } from '@/ui/forms/KeyboardSafeFormModal';
import { Camera, X } from '@/ui/icons/lineIcons';
import { KitButton } from '@/ui/kit/KitButton';
import { KitEmptyState } from '@/ui/kit/KitEmptyState';
import { KitIconButton } from '@/ui/kit/KitIconButton';
import { colors, radii, spacing } from '@/ui/tokens';
import { useAction } from '@/ui/useAction';

type Page = PickedImage & { id: string };

/** An A4 page can be read at 200 dots an inch, and a scan of ten takes some 3 MB. */
const PAGE_WIDTH = 1650;
const MOST = 20;

interface ScanPagesProps {
  patient: Patient;
  onSaved: () => void;
  onClose: () => void;
}

/** Sheets of paper, photographed one after the other, become one file of the patient. The photos themselves go. */
export function ScanPages({ patient, onSaved, onClose }: ScanPagesProps) {
  const [pages, setPages] = useState<readonly Page[]>([]);
  const taken = useRef<string[]>([]);
  const { action, act } = useAction<'camera' | 'library' | 'save'>(sayFailure('Scan not saved'));
  const guard = useUnsavedChanges(pages.length > 0);
  const { businessId, branchId, id: patientId, displayName } = patient;

  // Whatever becomes of the scan: no photo of a diagnosis stays in the cache.
  useEffect(() => {
    const copies = taken.current;
    return () => {
      for (const copy of copies) void remove(copy).catch(() => undefined);
    };
  }, []);

  function add(pictures: readonly PickedImage[]) {
    taken.current.push(...pictures.map(({ uri }) => uri));
    setPages((before) => [...before, ...pictures.map((picture) => ({ ...picture, id: newUuid() }))]);
  }
  const capture = () =>
    act('camera', async () => {
      const picked = await pickImage({ source: 'camera', crop: [210, 297] });
      if (picked.status === 'denied') {
        await notify('Camera permission needed', 'Allow camera access to scan the diagnosis document.');
      }
      if (picked.status === 'picked') add([picked.image]);
    });
  const choose = () => act('library', async () => add(await pickImages(MOST)));
  function lift(index: number) {
    setPages((before) => {
      const next = [...before];
      next.splice(index - 1, 0, ...next.splice(index, 1));
      return next;
    });
  }
  const save = () =>
    act('save', async () => {
      const scanned = [];
      for (const { uri, width } of pages) {
        const resize = width > PAGE_WIDTH ? { width: PAGE_WIDTH } : undefined;
        const page = await transformImage(uri, { resize, format: 'jpeg', quality: 0.85, embed: true });
        scanned.push({ bytes: await readBytes(page.uri), mimeType: 'image/jpeg' as const });
      }
      await addFile(
        { businessId, branchId, patientId },
        {
          about: 'result',
          fileName: `diagnosis-scan-${philippineBusinessDate()}.pdf`,
          mimeType: 'application/pdf',
          bytes: await scanPdf(scanned),
          note: `Scanned diagnosis · ${pages.length} page(s)`,
        },
      );
      guard.release();
      onSaved();
    });

  const ink = colors.text;
  return (
    <KeyboardSafeFormModal
      visible
      title={fillText('Scan diagnosis · {name}', { name: displayName })}
      subtitle="Place each page flat in bright, even light. Keep all four corners inside the camera frame, crop tightly, and retake any blurred or shadowed page."
      maxWidth={720}
      preferredHeight={800}
      onClose={() => guard.leave(onClose)}
      footer={
        <KitButton
          label={fillText(pages.length === 1 ? 'Save {count} page as PDF' : 'Save {count} pages as PDF', {
            count: pages.length,
          })}
          disabled={pages.length === 0 || (action !== null && action !== 'save')}
          busy={action === 'save'}
          onPress={() => void save()}
          style={atoms.grow}
        />
      }
    >
      <View style={styles.content}>
        <View style={atoms.wrap}>
          <KitButton
            tone="secondary"
            label="Scan next page"
            icon={<Camera size={18} color={colors.brand} />}
            busy={action === 'camera'}
            disabled={action !== null}
            onPress={() => void capture()}
            style={atoms.grow}
          />
          <KitButton
            tone="secondary"
            label="Choose page images"
            busy={action === 'library'}
            disabled={action !== null}
            onPress={() => void choose()}
            style={atoms.grow}
          />
        </View>
        {pages.length === 0 ? (
          <KitEmptyState title="No pages yet. Capture the first page, crop it so the document fills the frame, then add the remaining pages." />
        ) : (
          <View style={atoms.wrapMd}>
            {pages.map(({ id, uri }, index) => (
              <View key={id} style={styles.page}>
                <Image source={{ uri }} resizeMode="contain" aria-hidden style={styles.picture} />
                <View style={atoms.line}>
                  <AppText style={[atoms.fill, atoms.semibold]}>
                    {fillText('Page {number}', { number: index + 1 })}
                  </AppText>
                  {index > 0 ? (
                    <KitIconButton
                      aria-label={fillText('Move page {number} up', { number: index + 1 })}
                      icon={<ArrowUp size={18} color={ink} />}
                      onPress={() => lift(index)}
                    />
                  ) : null}
                  {index < pages.length - 1 ? (
                    <KitIconButton
                      aria-label={fillText('Move page {number} down', { number: index + 1 })}
                      icon={<ArrowDown size={18} color={ink} />}
                      onPress={() => lift(index + 1)}
                    />
                  ) : null}
                  <KitIconButton
                    aria-label={fillText('Delete page {number}', { number: index + 1 })}
                    icon={<X size={18} color={ink} />}
                    onPress={() => setPages(pages.filter((page) => page.id !== id))}
                  />
                </View>
              </View>
            ))}
          </View>
        )}
      </View>
    </KeyboardSafeFormModal>
  );
}

const styles = StyleSheet.create({
  content: { gap: spacing.lg },
  page: {
    flexGrow: 1,
    flexBasis: 240,
    maxWidth: 340,
    gap: spacing.sm,
    padding: spacing.sm,
    borderRadius: radii.md,
    borderWidth: 1,
    borderColor: colors.border,
  },
  picture: { width: '100%', height: 260, backgroundColor: colors.surfaceSubtle },
});
