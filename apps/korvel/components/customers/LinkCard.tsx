import { StyleSheet, View } from 'react-native';
import { copyText } from '@/platform/clipboard';
import { notify } from '@/platform/dialogs';
import { AppText } from '@/ui/AppText';
import { KitButton } from '@/ui/kit/KitButton';
import { spacing } from '@/ui/tokens';
import { QrCode } from './QrCode';

/** A page for customers, as a code to scan and a link to send. */
export function LinkCard({ url, name, hint }: { url: string | null; name: string; hint: string }) {
  if (!url) return <AppText muted>This app knows no address on the web for such pages.</AppText>;
  return (
    <View style={styles.card}>
      <QrCode value={url} name={name} />
      <AppText muted style={styles.hint}>
        {hint}
      </AppText>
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

const styles = StyleSheet.create({ card: { gap: spacing.md }, hint: { textAlign: 'center' } });
