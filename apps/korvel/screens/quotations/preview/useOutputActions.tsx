import Download from 'lucide-react-native/icons/download';
import Mail from 'lucide-react-native/icons/mail';
import MessageCircle from 'lucide-react-native/icons/message-circle';
import Printer from 'lucide-react-native/icons/printer';
import { type ReactNode, type RefObject, useState } from 'react';
import type { ViewCapture } from '@/apps/korvel/components/printing/LazyViewShot';
import type { BusinessDocument } from '@/apps/korvel/offline/printing/types';
import { shareGeneratedFile } from '@/apps/korvel/services/printing/documents/shareGeneratedFile';
import { plenboQuotationOutputService } from '@/apps/korvel/services/quotations/papers/plenboQuotationOutputService';
import { UserActionError } from '@/apps/korvel/services/support/userFacingErrors';
import { showDialog } from '@/platform/device/dialogs';
import { showsHtmlPages } from '@/platform/page/HtmlPage';
import { fillText } from '@/platform/values/filledText';
import { ChoiceMenu } from '@/ui/lists/ChoiceMenu';
import { colors } from '@/ui/tokens';
import type { PaperSource, useQuotationPaper } from './useQuotationPaper';

export type OutputAction = 'template' | 'generate' | 'print' | 'download' | 'share' | 'email';
export type RunOutput = (name: OutputAction, work: () => Promise<string | undefined>) => Promise<void>;

interface Outputs {
  source: PaperSource;
  paper: ReturnType<typeof useQuotationPaper>;
  recipient: string;
  shot: RefObject<ViewCapture | null>;
  run: RunOutput;
  /** Told the number of a paper that is done. */
  onSuccess: (number: string) => void;
}

const ink = { size: 18, color: colors.brand };

/** The ways out of the shop. Each puts the quotation on paper first, where it is not. */
export function useOutputActions({ source, paper, recipient, shot, run, onSuccess }: Outputs) {
  const [isChoosing, setChoosing] = useState(false);

  const share = (format: 'pdf' | 'png') => {
    setChoosing(false);
    return run('share', async () => {
      const made = await paper.ready();
      const isPicture = format === 'png';
      if (isPicture && !shot.current?.capture) {
        throw new UserActionError('The PNG preview is still loading. Try again in a moment.');
      }
      const uri = isPicture
        ? await shot.current?.capture?.()
        : ((await plenboQuotationOutputService.file(made)) ?? undefined);
      if (!uri) throw new UserActionError('The generated file is unavailable on this device.');
      await shareGeneratedFile({
        uri,
        title: fillText('Share {number} to Messenger', { number: made.number }),
        fileName: isPicture ? made.filename.replace(/\.pdf$/i, '.png') : made.filename,
        mimeType: isPicture ? 'image/png' : 'application/pdf',
      });
      return fillText('The {format} share opened. Choose Messenger if the device asks which app to use.', {
        format: format.toUpperCase(),
      });
    });
  };

  async function recordMail(
    made: BusinessDocument,
    opened: { subject: string; composerOpenedAt: string },
  ): Promise<string> {
    const confirmedSent = await showDialog({
      title: 'Was the email sent?',
      message:
        'The device mail composer cannot confirm delivery. Record sent only if you completed sending it.',
      choices: [
        { label: 'Not sent', value: false, style: 'cancel' },
        { label: 'Yes, sent', value: true },
      ],
    });
    const details = { recipient: recipient.trim(), ...opened, confirmedSent };
    const sent = await plenboQuotationOutputService.recordEmail(made, details);
    if (!sent) return 'Email composer activity recorded as not sent.';
    source.onDraftSaved(sent);
    onSuccess(made.number);
    return 'Quotation generated, saved, and marked sent.';
  }

  const others: ReadonlyArray<{
    key: OutputAction;
    label: string;
    icon: ReactNode;
    onPress: () => void;
  }> = [
    {
      key: 'print',
      label: 'Print',
      icon: <Printer {...ink} />,
      onPress: () =>
        run('print', async () => {
          await plenboQuotationOutputService.print(await paper.ready());
          return 'The regular printer dialog was opened.';
        }),
    },
    {
      key: 'download',
      label: 'Save',
      icon: <Download {...ink} />,
      onPress: () =>
        run('download', async () => {
          await plenboQuotationOutputService.download(await paper.ready());
          return 'The device Save/Share dialog was opened for the PDF.';
        }),
    },
    {
      key: 'share',
      label: 'Messenger',
      icon: <MessageCircle {...ink} />,
      // A browser makes PDF files in its print dialog alone.
      onPress: () => (showsHtmlPages ? share('png') : setChoosing(true)),
    },
    {
      key: 'email',
      label: 'E-mail',
      icon: <Mail {...ink} />,
      onPress: () =>
        run('email', async () => {
          if (!recipient.trim()) {
            throw new UserActionError('Enter the customer email address before opening the composer.');
          }
          const made = await paper.ready();
          const opened = await plenboQuotationOutputService.openEmailComposer(made, recipient);
          return recordMail(made, opened);
        }),
    },
  ];

  return {
    generate: () =>
      run('generate', async () => {
        const made = await paper.ready();
        onSuccess(made.number);
        return fillText('The PDF of {number} is ready.', { number: made.number });
      }),
    others,
    formats: (
      <ChoiceMenu
        visible={isChoosing}
        title="Send as"
        closeName="Close menu"
        onClose={() => setChoosing(false)}
        choices={[
          { key: 'pdf', label: 'PDF file', onPress: () => share('pdf') },
          { key: 'png', label: 'Picture (PNG)', onPress: () => share('png') },
        ]}
      />
    ),
  };
}
