import { useRef } from 'react';
import { ScrollView, StyleSheet, View } from 'react-native';
import { useSafeAreaInsets } from 'react-native-safe-area-context';
import { CashierViewSwitchButton } from '@/apps/korvel/components/employees/CashierViewSwitchButton';
import { AppText } from '@/ui/AppText';
import { ShellIcLogout, ShellIcPanelClose, ShellIcPanelOpen, ShellIcSwitch } from '@/ui/icons/shellIcons';
import { Tappable } from '@/ui/Tappable';
import { colors, fontSize, fontWeight, spacing } from '@/ui/tokens';
import { KorvelBrandHeader, type KorvelBrandHeaderProps } from './KorvelBrandHeader';
import { KorvelLanguageSwitcher } from './KorvelLanguageSwitcher';
import { KorvelNavAccordion, type KorvelNavAccordionProps } from './KorvelNavAccordion';
import { SidebarPremiumBackdrop } from './SidebarPremiumBackdrop';
import { sidebarFocus, sidebarStyles } from './sidebarStyles';

export interface KorvelSidebarBodyProps
  extends KorvelBrandHeaderProps,
    Omit<KorvelNavAccordionProps, 'compact'> {
  onToggleSidebar: () => void;
  canSwitchWorkspace: boolean;
  onSwitchWorkspace: () => void;
  onLogOut: () => void;
}

/** Every screen draws its own menu; this one starts where the last one was left. */
let lastScroll = 0;

export function KorvelSidebarBody(props: KorvelSidebarBodyProps) {
  const { variant, canSwitchWorkspace, onSwitchWorkspace, onLogOut, onToggleSidebar } = props;
  const compact = variant === 'rail';
  const insets = useSafeAreaInsets();
  const menu = useRef<ScrollView>(null);
  const scrolledBack = useRef(false);

  function scrollBack() {
    if (scrolledBack.current) return;
    scrolledBack.current = true;
    menu.current?.scrollTo({ y: lastScroll, animated: false });
  }

  return (
    <View
      style={[
        styles.sidebar,
        compact && styles.rail,
        { paddingTop: insets.top + spacing.sm, paddingBottom: insets.bottom + spacing.sm },
      ]}
    >
      <SidebarPremiumBackdrop />
      <KorvelBrandHeader {...props} />
      <ScrollView
        ref={menu}
        style={styles.menu}
        showsVerticalScrollIndicator={false}
        onContentSizeChange={scrollBack}
        onScroll={({ nativeEvent }) => {
          lastScroll = nativeEvent.contentOffset.y;
        }}
        scrollEventThrottle={100}
      >
        <KorvelNavAccordion {...props} compact={compact} />
      </ScrollView>
      <View style={styles.footer}>
        {canSwitchWorkspace ? (
          <Tappable
            aria-label="Switch owner workspace view"
            onPress={onSwitchWorkspace}
            hoveredStyle={sidebarStyles.hovered}
            style={[sidebarStyles.row, compact && sidebarStyles.inRail, sidebarFocus]}
          >
            <ShellIcSwitch color="#A7E6D8" size={18} />
            {compact ? null : (
              <View style={styles.texts}>
                <AppText style={styles.label}>Switch workspace</AppText>
                <AppText numberOfLines={1} style={styles.hint}>
                  Business · branch · POS view
                </AppText>
              </View>
            )}
          </Tappable>
        ) : null}
        <CashierViewSwitchButton compact={compact} />
        <Tappable
          aria-label="Log out"
          onPress={onLogOut}
          hoveredStyle={sidebarStyles.hovered}
          style={[sidebarStyles.row, compact && sidebarStyles.inRail, sidebarFocus]}
        >
          <ShellIcLogout color={colors.sidebarLabelSoft} size={18} />
          {compact ? null : <AppText style={styles.label}>Log out</AppText>}
        </Tappable>
        <KorvelLanguageSwitcher compact={compact} />
        {variant === 'drawer' ? null : (
          <Tappable
            aria-label={compact ? 'Expand sidebar' : 'Collapse sidebar'}
            onPress={onToggleSidebar}
            hoveredStyle={sidebarStyles.hovered}
            style={[sidebarStyles.row, compact && sidebarStyles.inRail, sidebarFocus]}
          >
            {compact ? (
              <ShellIcPanelOpen color={colors.brandTextSoft} size={18} />
            ) : (
              <ShellIcPanelClose color={colors.brandTextSoft} size={18} />
            )}
          </Tappable>
        )}
      </View>
    </View>
  );
}

const styles = StyleSheet.create({
  sidebar: { flex: 1, gap: spacing.sm, paddingHorizontal: spacing.md, overflow: 'hidden' },
  rail: { paddingHorizontal: spacing.sm },
  menu: { flex: 1 },
  footer: {
    gap: 2,
    paddingTop: spacing.sm,
    borderTopWidth: 1,
    borderTopColor: 'rgba(255,255,255,0.12)',
  },
  texts: { flex: 1, minWidth: 0 },
  label: {
    color: colors.textOnBrand,
    fontSize: fontSize.body,
    lineHeight: 18,
    fontWeight: fontWeight.medium,
  },
  hint: { color: colors.sidebarLabelSoft, fontSize: 10, lineHeight: 14 },
});
