/*
 * Shows a centred message for an address without a page, with one button that leads to the start
 * of the app by replacing the route.
 */
import { StyleSheet, View } from 'react-native';
import { replaceRoute } from '@/apps/korvel/components/shell/openRoute';
import { korvelAppLogoMark } from '@/apps/korvel/services/shell/appLogo';
import { businessBackground } from '@/apps/korvel/services/shell/businessBackground';
import { businessTextDefaults, TextDefaultsContext } from '@/ui/context/textDefaults';
import { KitEmptyState } from '@/ui/kit/KitEmptyState';
import { spacing } from '@/ui/tokens';

/** Answers a link that leads nowhere, often because it was cut on its way. */
export function PageNotFound() {
  // The text defaults are provided here, so the message does not depend on a provider further up.
  // The button's handler does not wait for the navigation to end.
  return (
    <TextDefaultsContext value={businessTextDefaults}>
      <View style={styles.page}>
        <KitEmptyState
          picture={korvelAppLogoMark}
          title="This page does not exist"
          subtitle="The link may be old or incomplete. Ask whoever sent it for a new one."
          action={{ label: 'Open Korvel', onPress: () => void replaceRoute('/korvel') }}
        />
      </View>
    </TextDefaultsContext>
  );
}

const styles = StyleSheet.create({
  page: { flex: 1, justifyContent: 'center', padding: spacing.xl, backgroundColor: businessBackground },
});
