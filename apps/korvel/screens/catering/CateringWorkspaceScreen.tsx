import { useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { RecordList } from '@/apps/korvel/components/lists/RecordList';
import type { RecordColumn } from '@/apps/korvel/components/lists/recordColumns';
import { useRecordPages } from '@/apps/korvel/components/lists/useRecordPages';
import { CateringDetails } from '@/apps/korvel/components/orders/catering/CateringDetails';
import { CateringWizard } from '@/apps/korvel/components/orders/catering/CateringWizard';
import { kitchenChipOf, paidChipOf } from '@/apps/korvel/components/orders/catering/cateringChips';
import { momentText } from '@/apps/korvel/components/orders/eventText';
import { KorvelShell } from '@/apps/korvel/components/shell/KorvelShell';
import { useLoaded } from '@/apps/korvel/components/sync/useLoaded';
import { useBusinessWorkspace } from '@/apps/korvel/components/workspace/BusinessWorkspaceProvider';
import { pageName } from '@/apps/korvel/services/navigation/pageNames';
import type { CateringBooking } from '@/apps/korvel/services/orders/cateringBooking';
import {
  type BookingList,
  cateringWorkspaceService,
} from '@/apps/korvel/services/orders/cateringWorkspaceService';
import { priceColumn } from '@/apps/korvel/services/printing/exportTable';
import { menuPictures } from '@/apps/korvel/services/shell/menuPictures';
import { fillText } from '@/platform/values/filledText';
import { formatPeso } from '@/platform/values/money';
import { atoms } from '@/ui/atoms';
import { KitListRow } from '@/ui/kit/KitListRow';
import { KitStatGrid } from '@/ui/kit/KitStatGrid';
import { KitStatusChip } from '@/ui/kit/KitStatusChip';
import { moduleColors } from '@/ui/tokens';

const LISTS: ReadonlyArray<{ key: BookingList; label: string }> = [
  { key: 'upcoming', label: 'Upcoming events' },
  { key: 'owed', label: 'Still owed' },
  { key: 'past', label: 'Past events' },
  { key: 'cancelled', label: 'Voided' },
];

const EMPTY: Readonly<Record<BookingList, string>> = {
  upcoming: 'No catering bookings yet.',
  owed: 'Nobody owes anything for an event.',
  past: 'No event is over yet.',
  cancelled: 'No booking was voided.',
};

const chips = (booking: CateringBooking) => {
  const kitchen = kitchenChipOf(booking);
  return (
    <View style={atoms.row}>
      {kitchen ? <KitStatusChip {...kitchen} /> : null}
      <KitStatusChip {...paidChipOf(booking)} />
    </View>
  );
};

const columns: ReadonlyArray<RecordColumn<CateringBooking>> = [
  {
    title: 'Event',
    value: ({ eventDate }) => eventDate,
    text: ({ eventDate, servingStartTime }) => momentText(eventDate, servingStartTime),
    share: 2,
  },
  { title: 'Client', value: ({ clientName }) => clientName, share: 2.2 },
  { title: 'Type', value: ({ eventType }) => eventType, share: 1.4 },
  { title: 'Guests', value: ({ pax }) => pax, isNumber: true, share: 0.8 },
  priceColumn('Total', ({ netTotal }) => netTotal, { share: 1.4 }),
  priceColumn('Balance', ({ balanceDue }) => balanceDue, { share: 1.4 }),
  { title: 'Status', value: (booking) => paidChipOf(booking).label, isWord: true, draw: chips, share: 1.6 },
];

/** A file has the room for more. */
const exportedColumns: ReadonlyArray<RecordColumn<CateringBooking>> = [
  { title: 'Number', value: ({ bookingNumber }) => bookingNumber },
  ...columns,
  { title: 'Venue', value: ({ venue }) => venue },
];

const card = (booking: CateringBooking) => {
  const { clientName, eventDate, servingStartTime, pax, eventType, balanceDue, netTotal } = booking;
  return (
    <View style={styles.card}>
      <KitListRow
        last
        translate={false}
        title={clientName}
        subtitle={momentText(eventDate, servingStartTime)}
        meta={[eventType, pax].filter(Boolean).join(' · ')}
        right={formatPeso(balanceDue > 0 ? balanceDue : netTotal)}
        chip={chips(booking)}
      />
    </View>
  );
};

export interface CateringWorkspaceScreenProps {
  /** The booking that a link opens at once. */
  bookingId?: string;
  /** A link asks for a new booking. */
  opensForm?: boolean;
}

/** Which events come next, and what of them is still to be paid. */
export function CateringWorkspaceScreen({ bookingId, opensForm = false }: CateringWorkspaceScreenProps) {
  const { businessId, branchId, vertical } = useBusinessWorkspace();
  const branch = { businessId, branchId };
  const [filters, setFilters] = useState({ search: '', show: 'upcoming' });
  const [shown, setShown] = useState(bookingId);
  const [isBooking, setBooking] = useState(opensForm);
  const show = filters.show as BookingList;
  const found = useRecordPages<CateringBooking>({
    of: branch,
    by: filters,
    domains: ['operations'],
    page: (after, limit) => cateringWorkspaceService.page({ ...branch, ...filters, show }, { after, limit }),
  });
  const { value: figures } = useLoaded({
    of: branch,
    domains: ['operations'],
    load: () => cateringWorkspaceService.figures(branch),
  });
  const { booked = 0, collected = 0, due = 0 } = figures ?? {};
  const book = () => setBooking(true);
  return (
    <KorvelShell
      title="Catering"
      subtitle="Bookings, event schedules, deposits, balances, and transaction-linked payments"
      fillHeight
      showHeader
    >
      <RecordList
        found={found}
        columns={columns}
        card={card}
        onOpen={({ id }) => setShown(id)}
        header={
          <KitStatGrid
            stats={[
              { label: 'BOOKED', value: formatPeso(booked), color: moduleColors.reports.dark },
              { label: 'COLLECTED', value: formatPeso(collected), color: moduleColors.cash.dark },
              { label: 'BALANCE DUE', value: formatPeso(due), color: moduleColors.credit.dark },
            ]}
          />
        }
        filters={{
          fields: [
            { name: 'search', label: 'Client or booking number', kind: 'text' },
            { name: 'show', label: 'Bookings shown', kind: 'choice', options: LISTS },
          ],
          values: filters,
          onChange: setFilters,
        }}
        acts={[{ label: 'New Catering Booking', onPress: book }]}
        exported={{
          fileName: 'catering',
          title: pageName('/korvel/catering', vertical),
          columns: exportedColumns,
        }}
        empty={
          filters.search
            ? { title: fillText('No booking matches “{text}”.', { text: filters.search }) }
            : {
                picture: menuPictures.tables,
                title: EMPTY[show],
                subtitle:
                  show === 'upcoming' ? 'Write down the guests, the dishes and the price.' : undefined,
              }
        }
      />
      {shown ? (
        <CateringDetails key={shown} orderId={shown} branch={branch} onClose={() => setShown(undefined)} />
      ) : null}
      {isBooking ? (
        <CateringWizard onSaved={({ id }) => setShown(id)} onClose={() => setBooking(false)} />
      ) : null}
    </KorvelShell>
  );
}

const styles = StyleSheet.create({ card: { flex: 1 } });
