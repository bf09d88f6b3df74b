import { usePathname } from 'expo-router';
import type { ReactNode } from 'react';
import { StyleSheet, View } from 'react-native';
import type { Loaded } from '@/apps/korvel/components/sync/useLoaded';
import { useBusinessWorkspace } from '@/apps/korvel/components/workspace/BusinessWorkspaceProvider';
import { getKorvelRouteVisual } from '@/apps/korvel/services/navigation/routeVisuals';
import { KitButton } from '@/ui/kit/KitButton';
import { KitEmptyState, type KitEmptyStateProps } from '@/ui/kit/KitEmptyState';
import { LoadingSpinner } from '@/ui/lists/LoadingSpinner';
import { spacing } from '@/ui/tokens';

/**
 * Stands in place of records: says that they are being read, that there are none, or that they could not be
 * read.
 */
export function ListState({
  found,
  empty,
  loader = <LoadingSpinner />,
}: {
  found: Loaded<readonly unknown[]>;
  empty: KitEmptyStateProps;
  loader?: ReactNode;
}) {
  const picture = getKorvelRouteVisual(usePathname(), useBusinessWorkspace().vertical).image;
  if (found.state === 'loading') return loader;
  if (found.state === 'ready') {
    return found.value.length === 0 ? <KitEmptyState picture={picture} {...empty} /> : null;
  }
  return (
    <View style={styles.failed}>
      <KitEmptyState
        title="This list could not be read."
        subtitle={found.value ? 'What you see may be older.' : 'Your records are still on this device.'}
      />
      <KitButton compact tone="secondary" label="Try again" onPress={found.again} />
    </View>
  );
}

const styles = StyleSheet.create({ failed: { alignItems: 'center', paddingBottom: spacing.xl } });
