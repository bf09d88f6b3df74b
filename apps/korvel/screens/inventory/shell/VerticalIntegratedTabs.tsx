import { type ReactNode, useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { EmbeddedActionsContext } from '@/apps/korvel/components/shell/frame/embeddedActions';
import { KorvelShell } from '@/apps/korvel/components/shell/KorvelShell';
import type { KorvelRole } from '@/apps/korvel/offline/session/records';
import { AppText } from '@/ui/AppText';
import { KorvelEmbeddedContext } from '@/ui/context/embedded';
import { KitSwitch } from '@/ui/kit/KitSwitch';
import { useRovingFocus } from '@/ui/rovingFocus';
import { SidewaysScroller } from '@/ui/SidewaysScroller';
import { Tappable } from '@/ui/Tappable';
import { colors, fontWeight } from '@/ui/tokens';

export interface IntegratedTab {
  key: string;
  label: string;
  /** A complete screen. */
  content: ReactNode;
}

export interface VerticalIntegratedTabsProps {
  role: KorvelRole;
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
  const { role, title, subtitle, tabs, active, onChange, primaryKey, onMakePrimary } = props;
  const current = tabs.find((tab) => tab.key === active) ?? tabs[0];
  const [actions, setActions] = useState<{ open: () => void }>();
  const stopOf = useRovingFocus({
    count: tabs.length,
    current: current ? tabs.indexOf(current) : 0,
  });
  return (
    <KorvelShell
      role={role}
      title={title}
      subtitle={subtitle}
      fillHeight
      showHeader
      hideFillBack
      onHeaderMore={actions?.open}
    >
      <SidewaysScroller role="tablist" style={styles.strip} contentContainerStyle={styles.row}>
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
      </SidewaysScroller>
      {onMakePrimary && current ? (
        <PrimaryBar isPrimary={current.key === primaryKey} onPress={() => onMakePrimary(current.key)} />
      ) : null}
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

function PrimaryBar({ isPrimary, onPress }: { isPrimary: boolean; onPress: () => void }) {
  const text = isPrimary ? 'Primary view' : 'Open this tab first next time';
  return (
    <View style={styles.primaryBar}>
      <AppText style={styles.primaryText}>{text}</AppText>
      <KitSwitch name="Open this tab first next time" value={isPrimary} onChange={onPress} />
    </View>
  );
}

const styles = StyleSheet.create({
  strip: {
    flexGrow: 0,
    flexShrink: 0,
    height: 50,
    backgroundColor: 'rgba(255,255,255,0.58)',
    borderBottomWidth: 1,
    borderBottomColor: 'rgba(214,226,223,0.9)',
  },
  row: { alignItems: 'flex-end', gap: 4, minHeight: 50, paddingHorizontal: 10, paddingTop: 5 },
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
  primaryBar: {
    flexDirection: 'row',
    alignItems: 'center',
    justifyContent: 'flex-end',
    gap: 8,
    paddingHorizontal: 12,
    backgroundColor: 'rgba(255,255,255,0.68)',
    borderBottomWidth: 1,
    borderBottomColor: 'rgba(214,226,223,0.75)',
  },
  primaryText: { color: colors.textMuted, fontSize: 12, fontWeight: fontWeight.semibold },
  content: { flex: 1, minHeight: 0 },
});
