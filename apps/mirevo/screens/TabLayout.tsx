/*
 * Builds the bottom tab bar from one table of tabs, coloured by the current theme. An entry with
 * an icon becomes an ordinary tab; the one without becomes a raised round button that uses the
 * navigator's press handler. The bar spans the window, but its tabs are held to the width of the
 * page content.
 */
import { Tabs } from 'expo-router/js-tabs';
import type { ComponentProps } from 'react';
import { StyleSheet, useWindowDimensions, View } from 'react-native';
import { useSafeAreaInsets } from 'react-native-safe-area-context';
import { useAppTheme } from '@/apps/mirevo/AppProvider';
import { PAGE_WIDTH } from '@/apps/mirevo/components/PlannerPage';
import { AppText } from '@/ui/AppText';
import {
  ChartNoAxesColumnIncreasing,
  CirclePlus,
  CreditCard,
  Home,
  type LineIcon,
  Settings,
  WalletCards,
} from '@/ui/icons/lineIcons';
import { readableInk } from '@/ui/planner/readableInk';
import { Tappable } from '@/ui/Tappable';

/**
 * The order here is the order in the bar, and each name has to match a route of the tab group. A
 * missing icon is what selects the raised button, so an ordinary tab needs one.
 */
const tabs: ReadonlyArray<{ name: string; title: string; icon?: LineIcon }> = [
  { name: 'dashboard', title: 'Home', icon: Home },
  { name: 'accounts', title: 'Accounts', icon: WalletCards },
  { name: 'add', title: '' },
  { name: 'planner', title: 'Planner', icon: CreditCard },
  { name: 'reports', title: 'Reports', icon: ChartNoAxesColumnIncreasing },
  { name: 'more', title: 'More', icon: Settings },
];

export function TabLayout() {
  const { colors } = useAppTheme().theme;
  // Added to the bar's height to make up for the unsafe strip at the bottom: an inset of 34 gives
  // 72 + 34 = 106.
  const { bottom } = useSafeAreaInsets();
  // Half of what the window has beyond the page width, as padding on either side: 200 to spare
  // gives 100 each. A window narrower than the page would give a negative number, hence the floor
  // of 0.
  const aside = Math.max(0, (useWindowDimensions().width - PAGE_WIDTH) / 2);
  return (
    <Tabs
      screenOptions={{
        headerShown: false,
        tabBarActiveTintColor: readableInk(colors.accent, colors.surface),
        tabBarInactiveTintColor: colors.muted,
        tabBarLabelPosition: 'below-icon',
        tabBarLabel: ({ color, children }) => (
          <AppText numberOfLines={1} translate={false} style={[styles.label, { color }]}>
            {children}
          </AppText>
        ),
        tabBarStyle: {
          height: 72 + bottom,
          paddingTop: 8,
          paddingHorizontal: aside,
          backgroundColor: colors.surface,
          borderTopColor: colors.border,
        },
        sceneStyle: { backgroundColor: colors.background },
      }}
    >
      {tabs.map(({ name, title, icon: Icon }) => (
        <Tabs.Screen
          key={name}
          name={name}
          options={
            Icon
              ? { title, tabBarIcon: ({ color }) => <Icon color={String(color)} size={22} /> }
              : { title, tabBarButton: (button) => <RaisedAddButton {...button} /> }
          }
        />
      ))}
    </Tabs>
  );
}

/**
 * The navigator may pass null as the press handler, which Tappable's own type doesn't cover; the
 * button turns it into undefined.
 */
type TabButton = Pick<ComponentProps<typeof Tappable>, 'aria-selected' | 'role'> & {
  onPress?: ComponentProps<typeof Tappable>['onPress'] | null;
};

/**
 * Takes just these three of the props that the navigator spreads onto it, so the navigator's own
 * style and children are dropped. The tab's title is empty, which is why the spoken label is
 * written out here.
 */
function RaisedAddButton({ onPress, role, 'aria-selected': selected }: TabButton) {
  const { colors, mode } = useAppTheme().theme;
  return (
    <Tappable
      role={role ?? 'tab'}
      aria-selected={selected}
      aria-label="Add transaction"
      onPress={onPress ?? undefined}
      style={styles.raised}
    >
      <View style={[styles.circle, { backgroundColor: colors.accent }]}>
        <CirclePlus color={mode === 'light' ? '#ffffff' : '#07130f'} size={34} />
      </View>
    </Tappable>
  );
}

const styles = StyleSheet.create({
  // On a narrow phone the longest name needs the room that the bar leaves between its tabs.
  label: { fontSize: 11, lineHeight: 15, fontWeight: '700', maxWidth: 64, marginHorizontal: -6 },
  raised: { top: -18, flex: 1, alignItems: 'center', justifyContent: 'center' },
  circle: { width: 64, height: 64, borderRadius: 32, alignItems: 'center', justifyContent: 'center' },
});
