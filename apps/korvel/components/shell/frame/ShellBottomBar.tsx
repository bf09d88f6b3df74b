/*
 * Draws the bar of main screens along the bottom edge and marks the one the user is on or heading
 * for. Labels are worked out for all items together, since one that is too long switches the whole
 * row to short forms. The items and the navigation come from the caller, which also has to keep
 * the page clear of the bar.
 */
import { StyleSheet, useWindowDimensions, View } from 'react-native';
import { useSafeAreaInsets } from 'react-native-safe-area-context';
import { type BottomBarItem, getCurrentRoute } from '@/apps/korvel/services/navigation/bottomBar';
import { AppText } from '@/ui/AppText';
import { atoms } from '@/ui/atoms';
import { ShellIcAdd, ShellIcBoxes, ShellIcHome, ShellIcPOS, ShellIcWallet } from '@/ui/icons/shellIcons';
import { useVisibleText } from '@/ui/language/useVisibleText';
import { Tappable } from '@/ui/Tappable';
import { colors, fontWeight, radii, shadows, spacing } from '@/ui/tokens';

/**
 * Height of the items without the bottom inset. The shell adds that inset when it pads the page,
 * so the two must change together.
 */
export const bottomBarHeight = 62;

/**
 * Keyed by the `icon` of an item; a new kind of icon needs an entry here before the bar can draw
 * it.
 */
const icons = {
  home: ShellIcHome,
  pos: ShellIcPOS,
  add: ShellIcAdd,
  boxes: ShellIcBoxes,
  wallet: ShellIcWallet,
} as const;

export interface ShellBottomBarProps {
  items: readonly BottomBarItem[];
  here: string;
  /**
   * The route being opened, or null when none is. It wins over the current route, so the mark
   * moves at the press and not when the screen arrives.
   */
  pendingRoute: string | null;
  onNavigate: (route: string) => void;
}

const shortLabelsBelow = 420;
/**
 * An estimate of a letter's width at the label's font size; a change of that size calls for a new
 * value.
 */
const letterWidth = 6.2;

/** Answers the labels in the reader's language. All are whole, or all are short: none is ever cut. */
function useLabels(items: readonly BottomBarItem[]) {
  const { width } = useWindowDimensions();
  const say = useVisibleText();
  const room = width / items.length;
  const labels = items.map(({ label, shortLabel }) => ({
    whole: say(label),
    // Filipino says that there are many by a word of its own, which has no room.
    short: say(shortLabel).replace(/^Mga (.)/, (_, letter: string) => letter.toUpperCase()),
  }));
  // At a width of 500 with five items each has 100: a label of 16 letters counts 99.2 and fits,
  // one of 17 counts 105.4 and makes all labels short. Below 420 they are short in any case.
  const isNarrow = width < shortLabelsBelow || labels.some(({ whole }) => whole.length * letterWidth > room);
  // The whole label stays as the accessible name even when the short one is shown. The order of
  // the items is kept, because the bar looks labels up by index.
  return labels.map(({ whole, short }) => ({ name: whole, text: isNarrow ? short : whole }));
}

/**
 * The bottom inset is padding inside the bar, so its background reaches the screen's edge while
 * the items stay above it.
 */
export function ShellBottomBar({ items, here, pendingRoute, onNavigate }: ShellBottomBarProps) {
  const { bottom } = useSafeAreaInsets();
  const say = useVisibleText();
  const labels = useLabels(items);
  const currentRoute = getCurrentRoute(items, here);
  return (
    <View role="navigation" aria-label={say('Main screens')} style={[styles.bar, { paddingBottom: bottom }]}>
      {items.map(({ icon, route }, index) => {
        const Icon = icons[icon];
        const active = route === (pendingRoute ?? currentRoute);
        const color = active ? colors.brand : colors.textMuted;
        return (
          <Tappable
            key={route}
            translate={false}
            aria-label={labels[index]?.name}
            aria-current={active ? 'page' : undefined}
            onPress={() => onNavigate(route)}
            style={styles.item}
          >
            <View style={[styles.iconPlate, active && atoms.soft]}>
              <Icon color={color} size={20} />
            </View>
            <AppText
              translate={false}
              numberOfLines={1}
              adjustsFontSizeToFit
              minimumFontScale={0.5}
              style={[styles.label, { color }]}
            >
              {labels[index]?.text}
            </AppText>
          </Tappable>
        );
      })}
    </View>
  );
}

/**
 * The shadow values after the spread must stay there to replace those of `shadows.card`; the
 * negative offset throws the shadow upwards, onto the page.
 */
const styles = StyleSheet.create({
  bar: {
    position: 'absolute',
    right: 0,
    bottom: 0,
    left: 0,
    flexDirection: 'row',
    paddingHorizontal: spacing.xs,
    backgroundColor: colors.surface,
    borderTopWidth: 1,
    borderTopColor: colors.border,
    ...shadows.card,
    shadowRadius: 14,
    shadowOffset: { width: 0, height: -4 },
    elevation: 12,
  },
  item: {
    flex: 1,
    minWidth: 0,
    height: bottomBarHeight,
    alignItems: 'center',
    justifyContent: 'center',
    gap: 2,
    borderRadius: radii.md,
  },
  iconPlate: { paddingHorizontal: 16, paddingVertical: 4, borderRadius: radii.pill },
  label: { fontSize: 11, lineHeight: 14, fontWeight: fontWeight.semibold },
});
