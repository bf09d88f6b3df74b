import { StyleSheet, View } from 'react-native';
import { useLoaded } from '@/apps/korvel/components/sync/useLoaded';
import { copyText } from '@/platform/device/clipboard';
import { notify } from '@/platform/device/dialogs';
import { AppText } from '@/ui/AppText';
import { atoms } from '@/ui/atoms';
import { KitButton } from '@/ui/kit/KitButton';
import { colors } from '@/ui/tokens';
import { QrCode } from './QrCode';

export interface LinkCardProps {
  url: string | null;
  name: string;
  hint: string;
  /** Absent: the page was there before. */
  isPublished?: () => Promise<boolean>;
}

/** A page for customers, as a code to scan and a link to send. */
export function LinkCard({ url, name, hint, isPublished }: LinkCardProps) {
  const published = useLoaded({ of: url ?? undefined, load: async () => (await isPublished?.()) ?? true });
  if (!url) return <AppText muted>This app knows no address on the web for such pages.</AppText>;
  return (
    <View style={atoms.gapMd}>
      <QrCode value={url} name={name} />
      {published.value === false ? (
        <AppText style={styles.warning}>
          This link does not work yet. Connect this device to the internet, and log in if it asks you to.
        </AppText>
      ) : (
        <AppText muted style={atoms.centered}>
          {hint}
        </AppText>
      )}
      <KitButton
        label="Copy link"
        tone="secondary"
        onPress={async () => {
          await copyText(url);
          await notify('Link copied');
        }}
      />
    </View>
  );
}

const styles = StyleSheet.create({
  warning: { textAlign: 'center', color: colors.danger },
});
