import { StyleSheet, View } from 'react-native';
import { businessBackground } from '@/apps/korvel/services/shell/businessBackground';
import { AppText } from '@/ui/AppText';
import { businessTextDefaults, TextDefaultsContext } from '@/ui/context/textDefaults';
import { KitButton } from '@/ui/kit/KitButton';
import { spacing } from '@/ui/tokens';
import { replaceRoute } from './openRoute';
import { StoreLogo } from './StoreLogo';

/** For a link that leads nowhere, often because it was cut on its way. */
export function PageNotFound() {
  return (
    <TextDefaultsContext value={businessTextDefaults}>
      <View style={styles.page}>
        <StoreLogo width={84} height={84} />
        <AppText role="heading" variant="title" style={styles.text}>
          This page does not exist
        </AppText>
        <AppText muted style={styles.text}>
          The link may be old or incomplete. Ask whoever sent it for a new one.
        </AppText>
        <KitButton label="Open Korvel" onPress={() => void replaceRoute('/korvel')} />
      </View>
    </TextDefaultsContext>
  );
}

const styles = StyleSheet.create({
  page: {
    flex: 1,
    alignItems: 'center',
    justifyContent: 'center',
    gap: spacing.md,
    padding: spacing.xxl,
    backgroundColor: businessBackground,
  },
  text: { maxWidth: 360, textAlign: 'center' },
});
