import type { ErrorBoundaryProps } from 'expo-router';
import { StyleSheet, View } from 'react-native';
import { KitEmptyState } from '@/ui/kit/KitEmptyState';

/** Stands in place of the lessons when they can't be drawn; the rest of the app goes on. */
export function LearningCenterError({ retry }: ErrorBoundaryProps) {
  return (
    <View style={styles.page}>
      <KitEmptyState
        title="Support Hub needs another try"
        subtitle="Your business data is safe. Refresh this workspace to reopen support and tutorials."
        action={{ label: 'Try again', onPress: () => void retry() }}
      />
    </View>
  );
}

const styles = StyleSheet.create({ page: { flex: 1, justifyContent: 'center' } });
