import { router } from 'expo-router';
import { StyleSheet, View } from 'react-native';
import { businessBackground } from '@/apps/korvel/services/shell/businessBackground';
import { NoWalkthrough } from '@/ui/context/guidedWalkthrough';
import { businessTextDefaults, TextDefaultsContext } from '@/ui/context/textDefaults';
import { spacing } from '@/ui/tokens';
import { NotAvailableCard } from './NotAvailableCard';

/** The same card for pages that open without a session, and so without the shell. */
export function PageNotAvailableYet({ title }: { title: string }) {
  return (
    <TextDefaultsContext value={businessTextDefaults}>
      <View style={styles.page}>
        {/* Some of them stand outside the business app, whose layout has one. */}
        <NoWalkthrough>
          <NotAvailableCard
            title={title}
            action={router.canGoBack() ? { label: 'Back', onPress: router.back } : undefined}
          />
        </NoWalkthrough>
      </View>
    </TextDefaultsContext>
  );
}

const styles = StyleSheet.create({
  page: { flex: 1, justifyContent: 'center', padding: spacing.xl, backgroundColor: businessBackground },
});
