import { StyleSheet, View } from 'react-native';
import { ConnectDeviceButton } from '@/apps/korvel/components/devices/ConnectDeviceButton';
import { KorvelSyncStatusPill } from '@/apps/korvel/components/settings/KorvelSyncStatusPill';
import { ModuleHeaderAccent } from '@/apps/korvel/components/shell/frame/ModuleHeaderAccent';
import { useKorvelShellActions } from '@/apps/korvel/components/shell/frame/shellActions';
import { useShellTopInset } from '@/apps/korvel/components/shell/frame/shellTopInset';
import { SupportHeaderButton } from '@/apps/korvel/components/support/SupportHeaderButton';
import { BusinessLogo } from '@/apps/korvel/components/workspace/BusinessLogo';
import { ROLE_LABELS } from '@/apps/korvel/offline/session/roleLabels';
import type { KorvelRole } from '@/apps/korvel/offline/session/roles';
import type { TimeOfDay } from '@/apps/korvel/services/dashboard/timeOfDay';
import type { Edition } from '@/apps/korvel/services/editions/edition';
import { AppText } from '@/ui/AppText';
import { atoms } from '@/ui/atoms';
import { GuidedArea } from '@/ui/context/GuidedArea';
import { ShellIcMenu } from '@/ui/icons/shellIcons';
import { useVisibleText } from '@/ui/language/useVisibleText';
import { Tappable } from '@/ui/Tappable';
import { fontWeight, radii, spacing } from '@/ui/tokens';

export interface DashboardHeaderBarProps {
  timeOfDay: TimeOfDay;
  firstName?: string;
  businessName: string;
  branchName?: string;
  /** The business's own; absent: that of its trade. */
  logoUrl?: string;
  role: KorvelRole;
  vertical: Edition;
  /** The menu is a drawer, which this band opens. */
  compact: boolean;
}

const greetings: Readonly<Record<TimeOfDay, string>> = {
  morning: 'Good morning',
  afternoon: 'Good afternoon',
  evening: 'Good evening',
};

/** A manager reads there that it takes the owner, and may have the code shown by them. */
const connectsDevices: ReadonlySet<KorvelRole> = new Set(['owner', 'super_admin', 'branch_sales_manager']);

/** The top of the home page, in the colours of the business. */
export function DashboardHeaderBar(props: DashboardHeaderBarProps) {
  const { timeOfDay, firstName, businessName, branchName, logoUrl, role, vertical, compact } = props;
  const top = useShellTopInset();
  const { openSidebar } = useKorvelShellActions();
  const say = useVisibleText();
  const { from, to, pattern } = vertical.band;
  const isLight = vertical.header?.words !== undefined;
  const ink = { color: isLight ? '#111111' : '#FFFFFF' };
  const greeting = greetings[timeOfDay];
  const pill = (
    <GuidedArea target="home:online">
      <KorvelSyncStatusPill compact={compact} variant={isLight ? 'default' : 'onAccent'} />
    </GuidedArea>
  );
  return (
    // The shell leaves room for the status bar, which this band takes in.
    <View
      role="banner"
      style={[
        styles.band,
        compact && styles.compact,
        { marginTop: -top, paddingTop: top + (compact ? spacing.md : spacing.lg), backgroundColor: to },
      ]}
    >
      <ModuleHeaderAccent from={from} to={to} pattern={pattern} veil={isLight ? undefined : to} />
      {compact ? (
        <Tappable aria-label="Open menu" onPress={openSidebar} style={styles.menu}>
          <ShellIcMenu color={ink.color} size={22} />
        </Tappable>
      ) : null}
      <View style={[styles.plate, compact && styles.smallPlate]}>
        <BusinessLogo uri={logoUrl} other={vertical.logo} />
      </View>
      <View style={atoms.fill}>
        <AppText translate={false} numberOfLines={1} style={[styles.greeting, ink]}>
          {firstName ? `${say(greeting)}, ${firstName}` : say(`${greeting}, there`)}
        </AppText>
        <AppText
          role="heading"
          translate={false}
          numberOfLines={2}
          style={[styles.name, compact && styles.smallName, ink]}
        >
          {businessName}
        </AppText>
        <View style={[atoms.line, compact && styles.besidePill]}>
          <AppText translate={false} numberOfLines={compact ? 2 : 1} style={[styles.place, ink]}>
            {[say(ROLE_LABELS[role]), branchName !== businessName && branchName].filter(Boolean).join(' · ')}
          </AppText>
          {compact ? pill : null}
        </View>
      </View>
      {/* On a phone the name of the business needs the room; POS Terminals has the same button. */}
      {!compact && connectsDevices.has(role) ? <ConnectDeviceButton ink={ink.color} /> : null}
      <SupportHeaderButton />
      {compact ? null : pill}
    </View>
  );
}

const styles = StyleSheet.create({
  band: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: spacing.lg,
    paddingHorizontal: spacing.xxl,
    paddingBottom: spacing.lg,
    overflow: 'hidden',
  },
  compact: { gap: spacing.sm, paddingHorizontal: spacing.md, paddingBottom: spacing.md },
  menu: { width: 44, height: 44, alignItems: 'center', justifyContent: 'center', borderRadius: radii.md },
  plate: {
    width: 60,
    height: 60,
    padding: 4,
    borderRadius: 18,
    backgroundColor: 'rgba(255,255,255,0.94)',
    boxShadow: '0 4px 12px rgba(0,0,0,0.18)',
  },
  smallPlate: { width: 48, height: 48, padding: 3, borderRadius: 14 },
  greeting: { fontSize: 13, lineHeight: 18, fontWeight: fontWeight.medium },
  name: { fontSize: 22, lineHeight: 28, fontWeight: fontWeight.bold },
  smallName: { fontSize: 18, lineHeight: 22 },
  // As high before it is known whether there is a network.
  besidePill: { minHeight: 22 },
  place: { flexShrink: 1, fontSize: 12, lineHeight: 16, fontWeight: fontWeight.regular, opacity: 0.9 },
});
