import { useState } from 'react';
import { View } from 'react-native';
import { QrCode } from '@/apps/korvel/components/customers/QrCode';
import { LinkNotThere } from '@/apps/korvel/components/quotations/LinkNotThere';
import type { PlenboAccessLink } from '@/apps/korvel/services/quotations/papers/publicLinks';
import { plenboLifecycleRepository } from '@/apps/korvel/services/quotations/plenboLifecycleRepository';
import { sendText } from '@/platform/paper/sendText';
import { fillText } from '@/platform/values/filledText';
import { AppText } from '@/ui/AppText';
import { atoms } from '@/ui/atoms';
import { KitButton } from '@/ui/kit/KitButton';
import { useVisibleText } from '@/ui/language/useVisibleText';
import { Panel } from './Panel';
import type { PanelProps } from './panelProps';

/** Makes the link by which the customer reads the quotation on their own phone, and answers. */
export function LinkPanel({ lifecycle, busy, run, onDraftChange }: PanelProps) {
  const { draft } = lifecycle;
  const say = useVisibleText();
  const [link, setLink] = useState<PlenboAccessLink>();
  const shareLink = () =>
    run('share', async () => {
      if (!link) return [];
      const { quotationNumber: number = '' } = draft;
      const shared = await sendText({
        title: fillText('Quotation {number}', { number }),
        text: fillText('Please review quotation {number}: {url}', { number, url: link.url }),
      });
      // Somebody who closed the share sheet, or has it copied, has sent nothing yet.
      if (shared !== 'shared') return [];
      onDraftChange(await plenboLifecycleRepository.markSent(draft, 'secure_link'));
      return ['Quotation link shared and status updated to Sent.'];
    });
  return (
    <Panel title="Link and QR code for the customer" startsOpen={false}>
      {link ? (
        <View style={atoms.gapMd}>
          <LinkNotThere businessId={draft.businessId} linkId={link.id} />
          <QrCode value={link.qrUrl} name={say('QR code for the customer')} />
          <AppText translate={false} selectable muted style={atoms.centered}>
            {link.url}
          </AppText>
          <KitButton
            label="Share link"
            busy={busy === 'share'}
            disabled={busy !== null}
            onPress={shareLink}
          />
        </View>
      ) : (
        <KitButton
          tone="secondary"
          label="Show the link"
          busy={busy === 'link'}
          disabled={busy !== null}
          onPress={() =>
            run('link', async () => {
              setLink(await plenboLifecycleRepository.createAccessLink(draft));
              return [];
            })
          }
        />
      )}
    </Panel>
  );
}
