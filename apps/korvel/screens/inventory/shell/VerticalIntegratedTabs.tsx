import { type ReactNode, useState } from 'react';
import { StyleSheet, useWindowDimensions, View } from 'react-native';
import { EmbeddedActionsContext } from '@/apps/korvel/components/shell/frame/embeddedActions';
import type { KorvelShellProps } from '@/apps/korvel/components/shell/frame/KorvelShellChrome';
import { KorvelShell } from '@/apps/korvel/components/shell/KorvelShell';
import { AppText } from '@/ui/AppText';
import { KorvelEmbeddedContext } from '@/ui/context/embedded';
import { KitSwitch } from '@/ui/kit/KitSwitch';
import { useRovingFocus } from '@/ui/rovingFocus';
import { SidewaysScroller } from '@/ui/SidewaysScroller';
import { Tappable } from '@/ui/Tappable';
import { breakpoints, colors, fontWeight } from '@/ui/tokens';

export interface IntegratedTab {
  key: string;
  label: string;
  /** A complete screen. */
  content: ReactNode;
}

export interface VerticalIntegratedTabsProps extends Pick<KorvelShellProps, 'preferCompactSidebar'> {
  title?: string;
  subtitle?: string;
  tabs: readonly IntegratedTab[];
  active?: string;
  onChange: (key: string) => void;
  /** The tab that opens first, as the caller keeps it. */
  primaryKey?: string;
  /** Shows the switch that makes the current tab the first one. */
  onMakePrimary?: (key: string) => void;
}

/** Whole screens under one route, each in its tab. */
export function VerticalIntegratedTabs(props: VerticalIntegratedTabsProps) {
  const { title, subtitle, tabs, active, onChange, primaryKey, onMakePrimary, preferCompactSidebar } = props;
  const current = tabs.find((tab) => tab.key === active) ?? tabs[0];
  const isWide = useWindowDimensions().width >= breakpoints.mobile;
  const primary = onMakePrimary && current && (
    <PrimaryView
      isPrimary={current.key === primaryKey}
      isShort={!isWide}
      onPress={() => onMakePrimary(current.key)}
    />
  );
  const [actions, setActions] = useState<{ open: () => void }>();
  const stopOf = useRovingFocus({
    count: tabs.length,
    current: current ? tabs.indexOf(current) : 0,
  });
  return (
    <KorvelShell
      title={title}
      subtitle={subtitle}
      fillHeight
      showHeader
      hideFillBack
      preferCompactSidebar={preferCompactSidebar}
      onHeaderMore={actions?.open}
    >
      <View style={styles.strip}>
        <SidewaysScroller style={styles.tabs}>
          <View role="tablist" style={styles.row}>
            {tabs.map((tab, index) => (
              <Tappable
                key={tab.key}
                {...stopOf(index)}
                role="tab"
                aria-selected={tab === current}
                onPress={() => onChange(tab.key)}
                style={[styles.tab, tab === current && styles.currentTab]}
              >
                <AppText numberOfLines={1} style={[styles.label, tab === current && styles.currentLabel]}>
                  {tab.label}
                </AppText>
              </Tappable>
            ))}
          </View>
          {isWide ? null : primary}
        </SidewaysScroller>
      </View>
      {isWide ? primary : null}
      <View style={styles.content}>
        <KorvelEmbeddedContext value={true}>
          <EmbeddedActionsContext value={setActions}>
            <View key={current?.key} style={styles.content}>
              {current?.content}
            </View>
          </EmbeddedActionsContext>
        </KorvelEmbeddedContext>
      </View>
    </KorvelShell>
  );
}

/** On a phone it stands behind the tabs: a line of its own would take one from the goods. */
function PrimaryView(props: { isPrimary: boolean; isShort: boolean; onPress: () => void }) {
  const { isPrimary, isShort, onPress } = props;
  const text = isShort ? 'Opens first' : isPrimary ? 'Primary view' : 'Open this tab first next time';
  return (
    <View style={[styles.primary, !isShort && styles.primaryBar]}>
      <AppText style={styles.primaryText}>{text}</AppText>
      <KitSwitch name="Open this tab first next time" value={isPrimary} onChange={onPress} />
    </View>
  );
}

const styles = StyleSheet.create({
  strip: {
    flexDirection: 'row',
    height: 50,
    backgroundColor: 'rgba(255,255,255,0.58)',
    borderBottomWidth: 1,
    borderBottomColor: 'rgba(214,226,223,0.9)',
  },
  tabs: { flexGrow: 1, flexShrink: 1, flexBasis: 0, minWidth: 0 },
  row: {
    flexDirection: 'row',
    alignItems: 'flex-end',
    gap: 4,
    minHeight: 50,
    paddingHorizontal: 10,
    paddingTop: 5,
  },
  tab: {
    alignItems: 'center',
    justifyContent: 'center',
    minHeight: 44,
    paddingHorizontal: 13,
    borderTopLeftRadius: 9,
    borderTopRightRadius: 9,
    borderWidth: 1,
    borderBottomWidth: 0,
    borderColor: 'rgba(210,224,220,0.9)',
    backgroundColor: 'rgba(255,255,255,0.74)',
  },
  currentTab: { backgroundColor: colors.surface, borderColor: colors.brand },
  label: { color: colors.textMuted, fontSize: 12, fontWeight: fontWeight.semibold, textAlign: 'center' },
  currentLabel: { color: colors.brand, fontWeight: fontWeight.bold },
  primary: {
    flexDirection: 'row',
    alignItems: 'center',
    justifyContent: 'flex-end',
    gap: 8,
    paddingHorizontal: 12,
  },
  primaryBar: {
    backgroundColor: 'rgba(255,255,255,0.68)',
    borderBottomWidth: 1,
    borderBottomColor: 'rgba(214,226,223,0.75)',
  },
  primaryText: { color: colors.textMuted, fontSize: 12, fontWeight: fontWeight.semibold },
  content: { flex: 1, minHeight: 0 },
});
