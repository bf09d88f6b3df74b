import Ban from 'lucide-react-native/icons/ban';
import Banknote from 'lucide-react-native/icons/banknote';
import CalendarCheck from 'lucide-react-native/icons/calendar-check';
import CalendarDays from 'lucide-react-native/icons/calendar-days';
import ReceiptText from 'lucide-react-native/icons/receipt-text';
import Undo from 'lucide-react-native/icons/undo-2';
import { StyleSheet, View } from 'react-native';
import { useLoaded } from '@/apps/korvel/components/sync/useLoaded';
import { useBusinessWorkspace } from '@/apps/korvel/components/workspace/BusinessWorkspaceProvider';
import {
  countByType,
  countEvents,
  countOrderRows,
  countToday,
  type RowFilter,
} from '@/apps/korvel/services/orders/rows/orderRows';
import { orderTypesOf } from '@/apps/korvel/services/pos/orderTypes';
import { AppText } from '@/ui/AppText';
import { atoms } from '@/ui/atoms';
import type { LineIcon } from '@/ui/icons/lineIcons';
import { useVisibleText } from '@/ui/language/useVisibleText';
import { colors, fontWeight, radii, spacing } from '@/ui/tokens';
import { TYPE_LOOKS } from './OrderCard';

interface Figure {
  id: string;
  name: string;
  /** Absent: it is still being counted. Its place is kept, so that the list below stands still. */
  count: number | undefined;
  icon: LineIcon;
  ink: string;
  soft: string;
}

interface OrderFiguresProps {
  filter: RowFilter;
  /** The name of the list. */
  label: string;
}

/** How many wait, and how they are served. A shop that serves nobody sees how its day went. */
export function OrderFigures({ filter, label }: OrderFiguresProps) {
  const { businessId, branchId, vertical } = useBusinessWorkspace();
  const branch = { businessId, branchId };
  const say = useVisibleText();
  const isServed = vertical.food !== undefined || vertical.sellsForProjects === true;
  const isEvents = filter.tab === 'catering';
  const { value: types } = useLoaded({
    of: isServed ? branch : undefined,
    by: filter,
    domains: ['operations'],
    load: async () => ({ all: await countOrderRows(branch, filter), ...(await countByType(branch, filter)) }),
  });
  const { value: day } = useLoaded({
    of: isServed ? undefined : branch,
    domains: ['operations', 'transactions'],
    load: () => countToday(branch),
  });
  const { value: events } = useLoaded({
    of: isEvents ? branch : undefined,
    domains: ['operations'],
    load: () => countEvents(branch),
  });
  // Nobody waits in a list of what is over.
  const isAwaited = filter.tab === 'unbilled' || filter.tab === 'advance' || isEvents;
  if (isServed && (!isAwaited || types?.all === 0)) return null;
  const today = (name: string) => `${say(name)} · ${say('Today')}`;
  const list = { icon: ReceiptText, ink: colors.brandDark, soft: colors.accentSoft };
  const figures: Figure[] = !isServed
    ? [
        { id: 'unbilled', name: say('Unbilled'), count: day?.unbilled, ...list },
        {
          id: 'settled',
          name: today('Settled'),
          count: day?.settled,
          icon: Banknote,
          ink: '#0969E8',
          soft: '#E7F0FE',
        },
        { id: 'refunds', name: today('Refunds'), count: day?.refunds, ...TYPE_LOOKS.take_out, icon: Undo },
        {
          id: 'voided',
          name: today('Voided'),
          count: day?.voided,
          icon: Ban,
          ink: colors.danger,
          soft: colors.dangerSoft,
        },
      ]
    : [
        { id: 'all', name: say(label), count: types?.all, ...list },
        ...(isEvents
          ? [
              {
                id: 'today',
                name: say('Events Today'),
                count: events?.today,
                icon: CalendarCheck,
                ink: '#0969E8',
                soft: '#E7F0FE',
              },
              {
                id: 'upcoming',
                name: say('Upcoming Events'),
                count: events?.upcoming,
                ...TYPE_LOOKS.take_out,
                icon: CalendarDays,
              },
            ]
          : orderTypesOf(vertical.id).map(({ id, label: name }) => ({
              id,
              name: say(name),
              count: types && (types[id] ?? 0),
              ...TYPE_LOOKS[id],
            }))),
      ];
  return (
    <View style={atoms.rowMd}>
      {figures.map(({ id, name, count, icon: Icon, ink, soft }) => (
        <View key={id} style={styles.count}>
          <View style={[styles.icon, { backgroundColor: soft }]}>
            <Icon size={18} color={ink} />
          </View>
          <AppText translate={false} style={styles.value}>
            {count ?? '…'}
          </AppText>
          <AppText translate={false} muted numberOfLines={2} style={styles.name}>
            {name}
          </AppText>
        </View>
      ))}
    </View>
  );
}

const styles = StyleSheet.create({
  count: {
    flex: 1,
    minWidth: 0,
    minHeight: 54,
    flexDirection: 'row',
    alignItems: 'center',
    gap: spacing.sm,
    paddingHorizontal: spacing.md,
    borderRadius: radii.md,
    borderWidth: 1,
    borderColor: colors.border,
    backgroundColor: colors.surface,
  },
  icon: { width: 32, height: 32, alignItems: 'center', justifyContent: 'center', borderRadius: radii.sm },
  value: { fontSize: 20, lineHeight: 26, fontWeight: fontWeight.bold, fontVariant: ['tabular-nums'] },
  name: { flexShrink: 1, fontSize: 12, lineHeight: 15, fontWeight: fontWeight.semibold },
});
