import { Stack, useIsFocused, usePathname } from 'expo-router';
import { lazy, type ReactNode } from 'react';
import { StyleSheet, View } from 'react-native';
import { KorvelScreenCrashBoundary } from '@/apps/korvel/components/shell/recovery/KorvelScreenCrashBoundary';
import { useScreenPath } from '@/apps/korvel/components/shell/useScreenPath';
import { businessBackground } from '@/apps/korvel/services/shell/businessBackground';
import { hideSplash } from '@/platform/app/splash';
import { useFirstPage } from '@/platform/page/firstPage';
import { ScreenShownContext } from '@/ui/context/screenShown';

const screenOptions = { headerShown: false, animation: 'none', animationDuration: 0 } as const;

// The shell's code comes with the screens that use it, not with every visit.
const RecoveryShell = lazy(() => import('@/apps/korvel/components/shell/recovery/RecoveryShell'));

/** A screen that breaks takes none of those below it in the stack along, nor what was typed there. */
function GuardedScreen({ children }: { children: ReactNode }) {
  return (
    <KorvelScreenCrashBoundary routeKey={useScreenPath()} frame={RecoveryShell}>
      <ScreenShownContext value={useIsFocused()}>{children}</ScreenShownContext>
    </KorvelScreenCrashBoundary>
  );
}

/** The business app's routes; a crash of the stack itself stays inside too. */
export function KorvelRouteScene() {
  useFirstPage();
  return (
    <KorvelScreenCrashBoundary routeKey={usePathname()}>
      <View testID="korvel-route-scene" style={styles.scene} onLayout={hideSplash}>
        <Stack
          screenOptions={screenOptions}
          screenLayout={({ children }) => <GuardedScreen>{children}</GuardedScreen>}
        />
      </View>
    </KorvelScreenCrashBoundary>
  );
}

const styles = StyleSheet.create({ scene: { flex: 1, backgroundColor: businessBackground } });
