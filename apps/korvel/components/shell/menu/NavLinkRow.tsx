import { type LayoutRectangle, StyleSheet, View } from 'react-native';
import type { NavLink } from '@/apps/korvel/services/shell/navEntry';
import { fillText } from '@/platform/values/filledText';
import { AppText } from '@/ui/AppText';
import { useGuidedTarget } from '@/ui/context/guidedWalkthrough';
import { menuIcons } from '@/ui/icons/menuIcons';
import { useVisibleText } from '@/ui/language/useVisibleText';
import { Tappable } from '@/ui/Tappable';
import { colors, fontSize, spacing } from '@/ui/tokens';
import { sidebarFocus, sidebarStyles } from './sidebarStyles';
import { useFirstPlace } from './useFirstPlace';

export interface NavLinkRowProps {
  link: NavLink;
  pathname: string;
  compact: boolean;
  /** A row of an open group. */
  child?: boolean;
  onNavigate: (route: string) => void;
  /** The screen that the walkthrough points at. */
  highlightedRoute: string | null;
  /** Told once, where the row is. */
  onPlaced?: (place: LayoutRectangle) => void;
}

export function NavLinkRow(props: NavLinkRowProps) {
  const { link, pathname, compact, child = false, onNavigate, highlightedRoute, onPlaced } = props;
  const active = pathname === link.route;
  const highlighted = highlightedRoute === link.route;
  // A page's picture on Home has the same name.
  const { ref, onLayout } = useGuidedTarget(highlighted ? link.route : '');
  const tellPlace = useFirstPlace(onPlaced);
  const say = useVisibleText();
  const Icon = menuIcons[link.icon];
  return (
    <Tappable
      ref={ref}
      onLayout={({ nativeEvent }) => {
        onLayout?.();
        tellPlace(nativeEvent.layout);
      }}
      aria-label={
        highlighted
          ? fillText('{name}, highlighted walkthrough target', { name: say(link.label) })
          : link.label
      }
      isWordless={compact}
      aria-current={active ? 'page' : undefined}
      onPress={() => onNavigate(link.route)}
      hoveredStyle={active ? undefined : sidebarStyles.hovered}
      style={[
        sidebarStyles.row,
        child && styles.child,
        compact && sidebarStyles.inRail,
        active && sidebarStyles.active,
        highlighted && styles.spotlight,
        sidebarFocus,
      ]}
    >
      {active ? <View style={styles.mark} /> : null}
      <Icon color={colors.textOnBrand} size={child ? 18 : 22} />
      {compact ? null : (
        <AppText numberOfLines={2} style={[sidebarStyles.label, child && styles.childLabel]}>
          {link.label}
        </AppText>
      )}
    </Tappable>
  );
}

const styles = StyleSheet.create({
  child: { minHeight: 44, paddingLeft: spacing.xxl },
  mark: {
    position: 'absolute',
    left: 0,
    top: 10,
    bottom: 10,
    width: 3,
    borderRadius: 2,
    backgroundColor: '#58D8C5',
  },
  spotlight: { borderWidth: 2, borderColor: '#FACC15' },
  childLabel: { fontSize: fontSize.body },
});
