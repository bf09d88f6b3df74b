/*
 * Draws the card with which a role's workspace is opened: ROLE_VIEWS holds the fixed words and
 * icon of each role, and RoleCard turns one entry into a pressable row. The card keeps no state.
 * Its parent passes the role now being opened, and from that one value the card derives whether it
 * can be pressed, spins or is dimmed.
 */
import Banknote from 'lucide-react-native/icons/banknote';
import CalendarDays from 'lucide-react-native/icons/calendar-days';
import ChevronRight from 'lucide-react-native/icons/chevron-right';
import Crown from 'lucide-react-native/icons/crown';
import Headset from 'lucide-react-native/icons/headset';
import Stethoscope from 'lucide-react-native/icons/stethoscope';
import { StyleSheet, View } from 'react-native';
import type { KorvelRole } from '@/apps/korvel/offline/session/roles';
import { AppText } from '@/ui/AppText';
import { atoms } from '@/ui/atoms';
import { cardSurface } from '@/ui/cardSurface';
import type { LineIcon } from '@/ui/icons/lineIcons';
import { SpinnerRing } from '@/ui/lists/SpinnerRing';
import { Tappable } from '@/ui/Tappable';
import { colors, fontWeight, radii, spacing } from '@/ui/tokens';

export interface RoleView {
  role: KorvelRole;
  label: string;
  description: string;
  footnote: string;
  icon: LineIcon;
  /** Shown only where staff have schedules. */
  isScheduled?: true;
}

const STAFF_NOTE = 'Preview this staff workspace';

/**
 * Each role stands here once: a card compares roles to know whether it is the one being opened, so
 * a repeated role would spin in two cards at once.
 */
export const ROLE_VIEWS: readonly RoleView[] = [
  {
    role: 'owner',
    label: 'Owner',
    description: 'Full dashboard — sales, inventory, staff, reports, settings.',
    footnote: 'Return to full owner access',
    icon: Crown,
  },
  {
    role: 'cashier',
    label: 'Cashier',
    description: 'POS-first view for ringing up sales and receipts.',
    footnote: 'Open cashier preview on this tablet',
    icon: Banknote,
  },
  {
    role: 'customer_service',
    label: 'Customer Service',
    description: 'Customers, loyalty, and support tools.',
    footnote: STAFF_NOTE,
    icon: Headset,
  },
  {
    role: 'vertical_operator',
    label: 'Service Provider',
    description: 'Own schedule and assigned operational records.',
    footnote: STAFF_NOTE,
    icon: Stethoscope,
    isScheduled: true,
  },
  {
    role: 'schedule_supervisor',
    label: 'Schedule Supervisor',
    description: 'Read-only view of the full branch schedule.',
    footnote: STAFF_NOTE,
    icon: CalendarDays,
    isScheduled: true,
  },
];

export interface RoleCardProps {
  view: RoleView;
  /** Nobody works in this role yet: there is nothing to preview. */
  isOff: boolean;
  /**
   * Null while nothing is being opened. Any role in it disables the card, its own or not, so a
   * second press can't start another opening meanwhile.
   */
  opening: KorvelRole | null;
  /**
   * Runs for a role that is off as well: isOff changes the caption and leaves the card pressable,
   * so the handler has to tell the two cases apart.
   */
  onOpen: () => void;
}

export function RoleCard({ view, isOff, opening, onOpen }: RoleCardProps) {
  // The icon gets a capital because JSX takes a lowercase tag for a built-in element.
  const { role, label, description, footnote, icon: Icon } = view;
  const isOwner = role === 'owner';
  // With opening 'cashier', the cashier's card shows 'Opening…' and the spinner at full strength,
  // while the others keep label and chevron at half opacity.
  const isOpening = opening === role;
  // The owner's card is filled with colors.brand, in which an icon or caption of that same colour
  // would vanish.
  const ink = isOwner ? colors.textOnBrand : colors.brand;
  const quiet = isOwner ? 'rgba(255,255,255,0.86)' : colors.textMuted;
  return (
    <Tappable
      disabled={opening !== null}
      onPress={onOpen}
      hoveredStyle={isOwner ? styles.ownerHovered : styles.hovered}
      style={[styles.card, isOwner && styles.owner, opening !== null && !isOpening && styles.dimmed]}
    >
      <View style={[styles.icon, isOwner && styles.ownerIcon]}>
        <Icon size={22} color={ink} />
      </View>
      <View style={atoms.words}>
        <AppText style={[styles.label, isOwner && atoms.onBrand]}>{isOpening ? 'Opening…' : label}</AppText>
        <AppText style={{ color: quiet }}>{description}</AppText>
        <AppText variant="caption" style={{ color: ink }}>
          {isOff ? 'This role is off. Tap to turn it on.' : footnote}
        </AppText>
      </View>
      {isOpening ? (
        <SpinnerRing diameter={20} thickness={2} color={ink} trackColor={colors.borderStrong} />
      ) : (
        <ChevronRight size={20} color={quiet} />
      )}
    </Tappable>
  );
}

const styles = StyleSheet.create({
  card: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: spacing.lg,
    padding: spacing.lg,
    borderRadius: radii.lg,
    ...cardSurface,
  },
  hovered: { borderColor: colors.borderStrong, backgroundColor: colors.accentSofter },
  owner: { backgroundColor: colors.brand, borderColor: colors.brand },
  ownerHovered: { backgroundColor: colors.brandDark },
  dimmed: { opacity: 0.5 },
  icon: {
    width: 44,
    height: 44,
    borderRadius: 14,
    alignItems: 'center',
    justifyContent: 'center',
    backgroundColor: colors.accentSoft,
  },
  ownerIcon: { backgroundColor: 'rgba(255,255,255,0.18)' },
  label: { fontSize: 17, lineHeight: 22, fontWeight: fontWeight.bold },
});
