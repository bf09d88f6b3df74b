import { Stack, usePathname } from 'expo-router';
import { StyleSheet, View } from 'react-native';
import { businessBackground } from '@/apps/korvel/services/shell/businessBackground';
import { hideSplash } from '@/platform/splash';
import { KorvelScreenCrashBoundary } from './KorvelScreenCrashBoundary';

const screenOptions = { headerShown: false, animation: 'none', animationDuration: 0 } as const;

/** The business app's routes; a crash in one of them stays inside. */
export function KorvelRouteScene() {
  return (
    <KorvelScreenCrashBoundary routeKey={usePathname()}>
      <View testID="korvel-route-scene" style={styles.scene} onLayout={hideSplash}>
        <Stack screenOptions={screenOptions} />
      </View>
    </KorvelScreenCrashBoundary>
  );
}

const styles = StyleSheet.create({ scene: { flex: 1, backgroundColor: businessBackground } });
