import { type ReactNode, useRef, useState } from 'react';
import { SegmentedChoice } from '@/apps/korvel/components/catalog/editor/SegmentedChoice';
import { LazyViewShot, type ViewCapture } from '@/apps/korvel/components/printing/LazyViewShot';
import { createClinicPdf, createClinicPicture } from '@/apps/korvel/services/clinic/papers/handOut';
import { UserActionError } from '@/apps/korvel/services/support/userFacingErrors';
import { showsHtmlPages } from '@/platform/page/HtmlPage';
import { usePaperWidth } from './DrawnPaper';

interface ClinicPaper {
  fileName: string;
  /** The paper as it is drawn here, once there is one. */
  drawn: ReactNode;
  /** The message for somebody who wants a picture before it is drawn. */
  unready: string;
}

/** A paper as the file that a patient gets: a PDF, or a picture. */
export function useClinicFile({ fileName, drawn, unready }: ClinicPaper) {
  const [format, setFormat] = useState<'pdf' | 'png'>('pdf');
  const shot = useRef<ViewCapture>(null);
  const width = usePaperWidth();

  /** Null where a browser makes it in its print window. */
  async function make(html: string): Promise<string | null> {
    if (format === 'pdf') return createClinicPdf(fileName, html);
    const picture = await shot.current?.capture?.();
    if (!picture) throw new UserActionError(unready);
    return createClinicPicture(fileName, picture);
  }

  return {
    format,
    type: format === 'png' ? ('image/png' as const) : ('application/pdf' as const),
    make,
    preview:
      drawn && (format === 'png' || !showsHtmlPages) ? (
        <LazyViewShot ref={shot} options={{ format: 'png', quality: 1 }} style={{ width }}>
          {drawn}
        </LazyViewShot>
      ) : undefined,
    choice: (
      <SegmentedChoice
        name="File"
        choices={[
          { key: 'pdf', label: 'PDF' },
          { key: 'png', label: 'Picture' },
        ]}
        chosen={format}
        onChoose={setFormat}
      />
    ),
  };
}
