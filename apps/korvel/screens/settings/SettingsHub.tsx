/*
 * Lists the sections of the settings, either as the full hub or as a narrow list beside the
 * section that is open. The `open` prop decides between the two: with it the rows lose their
 * descriptions and the version line goes, without it a wide window gets two columns. The component
 * neither filters nor navigates; it draws the sections it is given and reports the tab that was
 * pressed.
 */
import ChevronRight from 'lucide-react-native/icons/chevron-right';
import { StyleSheet, useWindowDimensions, View } from 'react-native';
import { CURRENT_BUILD_NUMBER, CURRENT_VERSION } from '@/apps/korvel/services/updates/apkManifest';
import { BUILD_TYPE } from '@/apps/korvel/services/updates/changelog';
import { fillText } from '@/platform/values/filledText';
import { AppText } from '@/ui/AppText';
import { atoms } from '@/ui/atoms';
import { cardSurface } from '@/ui/cardSurface';
import { useGuidedTarget } from '@/ui/context/guidedWalkthrough';
import { useVisibleText } from '@/ui/language/useVisibleText';
import { useDevicePerformanceProfile } from '@/ui/runtime/devicePerformance';
import { Tappable } from '@/ui/Tappable';
import { colors, fontWeight, radii, spacing } from '@/ui/tokens';
import type { SettingsHubSection, SettingsTab } from './settingsSections';

/** From here two sections stand side by side. */
const TWO_COLUMNS = 700;

export interface SettingsHubProps {
  /**
   * Drawn in the order given. SettingsScreen has already taken out what the role may not open, so
   * a new caller has to do the same.
   */
  sections: readonly SettingsHubSection[];
  /** The section that is open beside the list. */
  open?: SettingsTab;
  /**
   * The caller decides how to get there: SettingsScreen pushes a route from the full hub, but
   * swaps the tab in place when the list stands beside a section.
   */
  onOpen: (tab: SettingsTab) => void;
}

export function SettingsHub({ sections, open, onOpen }: SettingsHubProps) {
  const { width } = useWindowDimensions();
  // With nothing open, a window 700 wide gets two columns and one of 699 gets one. With a section
  // open it is one column at any width, because the list then has only a strip at the side.
  const hasTwoColumns = !open && width >= TWO_COLUMNS;
  return (
    <View style={atoms.gapMd}>
      <View style={[styles.list, hasTwoColumns && styles.wide]}>
        {sections.map((section) => (
          <SettingsHubSectionCard
            key={section.tab}
            section={section}
            twoColumn={hasTwoColumns}
            isNarrow={open !== undefined}
            isOpen={section.tab === open}
            onPress={() => onOpen(section.tab)}
          />
        ))}
      </View>
      {open ? null : <InstalledVersion />}
    </View>
  );
}

/**
 * The line below the full hub that tells version, build, build type and performance tier.
 */
function InstalledVersion() {
  const say = useVisibleText();
  const { tier } = useDevicePerformanceProfile();
  // The finished line is shown with translate={false}, so only the build part, which goes through
  // say(), follows the language. Any tier other than 'smooth' reads as "Balanced".
  const facts = [
    `Korvel v${CURRENT_VERSION}`,
    say(fillText('Build {number}', { number: CURRENT_BUILD_NUMBER })),
    BUILD_TYPE,
    // In Filipino, "balanced" is what a drawer is.
    tier === 'smooth' ? 'Smooth' : 'Balanced',
  ];
  return (
    <AppText muted translate={false} variant="caption" style={atoms.centered}>
      {facts.join(' · ')}
    </AppText>
  );
}

interface SettingsHubSectionCardProps {
  section: SettingsHubSection;
  twoColumn: boolean;
  /** Beside an open section there is room for the names alone. */
  isNarrow: boolean;
  isOpen: boolean;
  onPress: () => void;
}

/**
 * One row of the list. The open one is marked for the eye by its background and for screen readers
 * by aria-current.
 */
function SettingsHubSectionCard({
  section,
  twoColumn,
  isNarrow,
  isOpen,
  onPress,
}: SettingsHubSectionCardProps) {
  // Ref and onLayout both have to reach the Tappable for the walkthrough to find the row. The name
  // is built like that of the GuidedArea in SettingsScreen, for example "settings:Taxes".
  const { ref, onLayout } = useGuidedTarget(`settings:${section.tab}`);
  const Icon = section.icon;
  return (
    <Tappable
      ref={ref}
      onLayout={onLayout}
      aria-current={isOpen ? 'page' : undefined}
      onPress={onPress}
      hoveredStyle={atoms.softer}
      style={[styles.row, twoColumn && styles.half, isNarrow && styles.narrow, isOpen && atoms.soft]}
    >
      <View aria-hidden style={[styles.bubble, { backgroundColor: section.soft }]}>
        <Icon size={22} strokeWidth={1.8} color={section.accent} />
      </View>
      <View style={atoms.words}>
        <AppText numberOfLines={1} style={styles.label}>
          {section.label}
        </AppText>
        {isNarrow ? null : (
          <AppText muted style={styles.desc}>
            {section.desc}
          </AppText>
        )}
      </View>
      {isNarrow ? null : <ChevronRight size={18} color={colors.textMuted} />}
    </Tappable>
  );
}

/**
 * `half` needs `wide` on the list: rows of 50% stand in pairs only where the list is a wrapping
 * row. Both depend on hasTwoColumns.
 */
const styles = StyleSheet.create({
  list: { ...cardSurface, borderRadius: radii.xl, overflow: 'hidden' },
  wide: { flexDirection: 'row', flexWrap: 'wrap' },
  row: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: spacing.md,
    minHeight: 68,
    paddingVertical: spacing.md,
    paddingHorizontal: spacing.lg,
    borderBottomWidth: 1,
    borderBottomColor: colors.border,
  },
  half: { width: '50%', minHeight: 80 },
  narrow: { minHeight: 56, paddingVertical: spacing.sm, paddingHorizontal: spacing.md },
  bubble: { width: 40, height: 40, alignItems: 'center', justifyContent: 'center', borderRadius: radii.md },
  label: { fontSize: 15, lineHeight: 20, fontWeight: fontWeight.semibold, color: colors.text },
  desc: { fontSize: 12.5, lineHeight: 17 },
});
