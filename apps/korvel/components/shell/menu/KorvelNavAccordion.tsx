import { type LayoutRectangle, StyleSheet, View } from 'react-native';
import type { NavEntry, NavGroup } from '@/apps/korvel/services/shell/navEntry';
import { AppText } from '@/ui/AppText';
import { menuIcons } from '@/ui/icons/menuIcons';
import { ShellIcChevronRight } from '@/ui/icons/shellIcons';
import { useVisibleText } from '@/ui/language/useVisibleText';
import { Tappable } from '@/ui/Tappable';
import { colors } from '@/ui/tokens';
import { NavLinkRow } from './NavLinkRow';
import { sidebarFocus, sidebarStyles } from './sidebarStyles';
import { useFirstPlace } from './useFirstPlace';

export interface KorvelNavAccordionProps {
  nav: readonly NavEntry[];
  pathname: string;
  compact: boolean;
  openGroup: string | null;
  onToggleGroup: (key: string) => void;
  onNavigate: (route: string) => void;
  highlightedRoute: string | null;
  /** Asks for a place of the menu that should be in sight. */
  reveal: (place: LayoutRectangle) => void;
}

export function KorvelNavAccordion({ nav, openGroup, onToggleGroup, ...rows }: KorvelNavAccordionProps) {
  const say = useVisibleText();
  return (
    <View role="navigation" aria-label={say('Main menu')} style={styles.entries}>
      {nav.map((entry) =>
        entry.kind === 'link' ? (
          <NavLinkRow
            key={entry.route}
            link={entry}
            {...rows}
            onPlaced={entry.route === rows.pathname ? rows.reveal : undefined}
          />
        ) : (
          <Group
            key={entry.key}
            group={entry}
            open={openGroup === entry.key}
            onToggle={() => onToggleGroup(entry.key)}
            {...rows}
          />
        ),
      )}
    </View>
  );
}

interface GroupProps extends Omit<KorvelNavAccordionProps, 'nav' | 'openGroup' | 'onToggleGroup'> {
  group: NavGroup;
  open: boolean;
  onToggle: () => void;
}

function Group({ group, open, onToggle, ...rows }: GroupProps) {
  const { pathname, compact, onNavigate, reveal } = rows;
  const { label, icon, children } = group;
  const Icon = menuIcons[icon];
  const holdsCurrent = children.some((child) => child.route === pathname);
  const [first] = children;
  const last = children.at(-1);
  const tellPlace = useFirstPlace(holdsCurrent ? reveal : undefined);
  if (compact) {
    return (
      <Tappable
        isWordless
        aria-label={label}
        onPress={() => first && onNavigate(first.route)}
        onLayout={({ nativeEvent }) => tellPlace(nativeEvent.layout)}
        hoveredStyle={sidebarStyles.hovered}
        style={[sidebarStyles.row, sidebarStyles.inRail, holdsCurrent && sidebarStyles.active, sidebarFocus]}
      >
        <Icon color={colors.textOnBrand} size={22} />
      </Tappable>
    );
  }
  return (
    <>
      <Tappable
        aria-label={label}
        aria-expanded={open}
        onPress={onToggle}
        hoveredStyle={holdsCurrent ? undefined : sidebarStyles.hovered}
        style={[sidebarStyles.row, holdsCurrent && !open && sidebarStyles.active, sidebarFocus]}
      >
        <Icon color={colors.textOnBrand} size={22} />
        <AppText numberOfLines={2} style={sidebarStyles.label}>
          {label}
        </AppText>
        <View style={open && styles.turned}>
          <ShellIcChevronRight color={colors.sidebarLabelSoft} size={18} />
        </View>
      </Tappable>
      {open
        ? children.map((link) => (
            <NavLinkRow
              key={link.route}
              link={link}
              {...rows}
              compact={false}
              child
              // A group that has just opened shows down to its end.
              onPlaced={link === last ? reveal : undefined}
            />
          ))
        : null}
    </>
  );
}

const styles = StyleSheet.create({
  entries: { gap: 2 },
  turned: { transform: [{ rotate: '90deg' }] },
});
