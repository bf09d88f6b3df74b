import { AppProvider, useAppTheme } from '@/apps/mirevo/AppProvider';
import { RootStack } from './RootStack';

function ThemedRootStack() {
  const { theme } = useAppTheme();
  return (
    <RootStack
      statusBarStyle={theme.mode === 'dark' ? 'light' : 'dark'}
      backgroundColor={theme.colors.background}
    />
  );
}

/** Every route outside the business app lives in the personal planner's scope. */
export default function NonKorvelRoot() {
  return (
    <AppProvider>
      <ThemedRootStack />
    </AppProvider>
  );
}
