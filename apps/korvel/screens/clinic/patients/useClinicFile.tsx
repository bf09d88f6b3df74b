import { type ReactNode, useRef, useState } from 'react';
import { SegmentedChoice } from '@/apps/korvel/components/catalog/editor/SegmentedChoice';
import { sayFailure } from '@/apps/korvel/components/forms/sayFailure';
import { LazyViewShot, type ViewCapture } from '@/apps/korvel/components/printing/LazyViewShot';
import { MessengerShareButton } from '@/apps/korvel/components/printing/MessengerShareButton';
import {
  type ClinicMail,
  createClinicPdf,
  createClinicPicture,
  emailClinicFile,
  shareClinicFile,
} from '@/apps/korvel/services/clinic/papers/handOut';
import { UserActionError } from '@/apps/korvel/services/support/userFacingErrors';
import { showsHtmlPages } from '@/platform/page/HtmlPage';
import { printHtml } from '@/platform/paper/print';
import { KitButton } from '@/ui/kit/KitButton';
import { useAction } from '@/ui/useAction';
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

interface SendClinicFileProps {
  file: ReturnType<typeof useClinicFile>;
  /** Absent while it loads. */
  html: string | undefined;
  title: string;
  mail: ClinicMail;
  failedTitle: string;
  /** Writes down that it leaves the clinic, before anybody has it. */
  onMade: () => Promise<unknown>;
}

/** Sends a paper to its patient, as the kind of file that somebody chooses. */
export function SendClinicFile({ file, html, title, mail, failedTitle, onMade }: SendClinicFileProps) {
  const { action, act } = useAction<'share' | 'email'>(sayFailure(failedTitle));
  const send = (how: 'share' | 'email') => () =>
    void act(how, async () => {
      if (!html) return;
      const made = await file.make(html);
      await onMade();
      // A browser makes the file in its print window.
      if (!made) await printHtml(html);
      else if (how === 'email') await emailClinicFile(made, mail);
      else await shareClinicFile(made, title, file.type);
    });
  return (
    <>
      {file.choice}
      <MessengerShareButton disabled={action !== null} onPress={send('share')} />
      <KitButton tone="secondary" label="Email" busy={action === 'email'} onPress={send('email')} />
    </>
  );
}
