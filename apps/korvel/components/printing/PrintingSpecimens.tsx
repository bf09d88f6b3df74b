import { useRef, useState } from 'react';
import {
  documentIdentity,
  documentTextField,
} from '@/apps/korvel/services/printing/documents/documentFields';
import { shareGeneratedFile } from '@/apps/korvel/services/printing/documents/shareGeneratedFile';
import { Chapter, Row, Specimen } from '@/ui/gallery/Specimen';
import { KitButton } from '@/ui/kit/KitButton';
import { BarcodePrintDialog } from './BarcodePrintDialog';
import { Code128Barcode } from './Code128Barcode';
import { HtmlDocumentPreviewModal } from './HtmlDocumentPreviewModal';
import { LazyViewShot, type ViewCapture } from './LazyViewShot';
import { MessengerShareButton } from './MessengerShareButton';

const ignore = () => undefined;

const slip = `<!doctype html><html><head><meta charset="utf-8"><style>@page { size: A4 } body { font: 14px sans-serif; margin: 24px }</style></head><body ${documentIdentity('gallery', 'main', 'slip', '1')}><h1>Transfer Slip</h1><p>To: ${documentTextField('customerName', 'Aling Nena', 'Deliver to')}</p><p>${documentTextField('notes', 'Ingatan ang itlog.', 'Notes')}</p></body></html>`;

export function PrintingSpecimens() {
  const [open, setOpen] = useState<'document' | 'label'>();
  const close = () => setOpen(undefined);
  const shot = useRef<ViewCapture>(null);
  async function share() {
    const uri = await shot.current?.capture?.();
    await shareGeneratedFile({ uri, fileName: 'barcode', mimeType: 'image/png', title: 'Share barcode' });
  }
  return (
    <Chapter title="Printing">
      <Row>
        <Specimen name="Dialogs">
          <KitButton compact label="Open document" onPress={() => setOpen('document')} />
          <KitButton compact label="Print label" onPress={() => setOpen('label')} />
        </Specimen>
        <Specimen name="Content as a picture">
          <LazyViewShot ref={shot} options={{ format: 'png', quality: 1 }}>
            <Code128Barcode value="4800016641039" />
          </LazyViewShot>
          <KitButton compact label="Share picture" onPress={share} />
        </Specimen>
        <Specimen name="Share">
          <MessengerShareButton onPress={ignore} />
          <MessengerShareButton disabled onPress={ignore} />
        </Specimen>
      </Row>
      <HtmlDocumentPreviewModal
        visible={open === 'document'}
        title="Transfer Slip"
        html={slip}
        editable
        onCsv={ignore}
        onClose={close}
      />
      <BarcodePrintDialog
        visible={open === 'label'}
        productName="Sukang Paombong na may Sili"
        onClose={close}
        onPrint={close}
      />
    </Chapter>
  );
}
