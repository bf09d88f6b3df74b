import { StyleSheet, View } from 'react-native';
import { QrCode } from '@/apps/korvel/components/customers/QrCode';
import { sayFailure } from '@/apps/korvel/components/forms/sayFailure';
import { useLoaded } from '@/apps/korvel/components/sync/useLoaded';
import {
  hasPublicPages,
  knownLinkTo,
  type LinkedRecord,
  linkToShow,
  renewLink,
} from '@/apps/korvel/services/quotations/papers/publicLinks';
import { confirm } from '@/platform/device/dialogs';
import { sendText } from '@/platform/paper/sendText';
import { dayText } from '@/platform/values/businessDate';
import { fillText } from '@/platform/values/filledText';
import { AppText } from '@/ui/AppText';
import { atoms } from '@/ui/atoms';
import { KitButton } from '@/ui/kit/KitButton';
import { useAction } from '@/ui/useAction';
import { LinkNotThere } from './LinkNotThere';

/** The address at which somebody without an account sees one paper, and its code. */
export function SecureLink({ record, about }: { record: LinkedRecord; about: string }) {
  const { action, act } = useAction<'make' | 'send'>(sayFailure('The secure link could not be created.'));
  const { value: link } = useLoaded({
    of: record,
    domains: ['documents'],
    load: () => knownLinkTo(record),
  });
  if (!hasPublicPages) return null;
  if (!link) {
    return (
      <KitButton
        compact
        tone="secondary"
        label="Create secure link & QR"
        busy={action === 'make'}
        onPress={() => act('make', () => linkToShow(record))}
        style={styles.button}
      />
    );
  }
  const renew = async () => {
    const isSure = await confirm({
      title: 'Make a new link?',
      message: 'The old one ends: whoever has it sees this no more.',
      confirmLabel: 'New link',
    });
    if (isSure) await renewLink(record);
  };
  return (
    <View style={atoms.wrapMd}>
      <QrCode value={link.qrUrl} size={120} name={about} />
      <View style={styles.words}>
        <AppText muted>{about}</AppText>
        <LinkNotThere businessId={record.businessId} linkId={link.id} />
        <AppText translate={false} selectable variant="caption">
          {link.url}
        </AppText>
        <AppText muted variant="caption">
          {fillText('Expires {date}', { date: dayText(link.expiresAt) })}
        </AppText>
        <View style={atoms.wrap}>
          <KitButton
            compact
            tone="secondary"
            label="Share link"
            busy={action === 'send'}
            onPress={() => act('send', () => sendText({ url: link.url }))}
          />
          <KitButton
            compact
            tone="quiet"
            label="New link"
            busy={action === 'make'}
            onPress={() => act('make', renew)}
          />
        </View>
      </View>
    </View>
  );
}

const styles = StyleSheet.create({
  words: { ...atoms.gapXs, flexGrow: 1, flexBasis: 150, minWidth: 0 },
  button: { alignSelf: 'flex-start' },
});
