import { useState } from 'react';
import { StyleSheet, useWindowDimensions, View } from 'react-native';
import { RecordList } from '@/apps/korvel/components/lists/RecordList';
import type { RecordColumn } from '@/apps/korvel/components/lists/recordColumns';
import { useRecordPages } from '@/apps/korvel/components/lists/useRecordPages';
import type { BranchScope } from '@/apps/korvel/offline/store/storeRegistry';
import type { LaundryTicket } from '@/apps/korvel/services/laundry/laundryTicket';
import { laundryTickets } from '@/apps/korvel/services/laundry/laundryTickets';
import { fillText } from '@/platform/values/filledText';
import { formatPeso } from '@/platform/values/money';
import { AppText } from '@/ui/AppText';
import { atoms } from '@/ui/atoms';
import { MoreHorizontal } from '@/ui/icons/lineIcons';
import { KitButton } from '@/ui/kit/KitButton';
import { KitIconButton } from '@/ui/kit/KitIconButton';
import { KitListRow } from '@/ui/kit/KitListRow';
import { KitStatusChip } from '@/ui/kit/KitStatusChip';
import { useVisibleText } from '@/ui/language/useVisibleText';
import { ChoiceMenu } from '@/ui/lists/ChoiceMenu';
import { breakpoints, colors, spacing } from '@/ui/tokens';
import { amountText, promiseText, stageChipOf } from './laundryWords';
import type { TicketActs } from './useTicketActs';

const issuesOf = ({ incidents }: LaundryTicket) =>
  incidents.length > 0 ? fillText('{count} issue record(s)', { count: incidents.length }) : undefined;
const toldOf = ({ notices }: LaundryTicket) => fillText('Notified {count}×', { count: notices.length });
const owedOf = ({ balanceDue, status }: LaundryTicket) =>
  balanceDue > 0 ? formatPeso(balanceDue) : status === 'cancelled' ? '–' : 'Paid';

const columns: ReadonlyArray<RecordColumn<LaundryTicket>> = [
  {
    title: 'Ticket / Customer',
    value: ({ tag, customerName }) => `${tag} · ${customerName}`,
    share: 2,
    minWidth: 130,
    draw: (ticket, folded) => (
      <View>
        <AppText translate={false} numberOfLines={2} style={atoms.bold}>
          {ticket.tag} · {ticket.customerName}
        </AppText>
        <AppText translate={false} muted variant="caption">
          {folded || (ticket.customerPhone ?? ticket.number)}
        </AppText>
        {issuesOf(ticket) ? (
          <AppText variant="caption" style={{ color: colors.warning }}>
            {issuesOf(ticket)}
          </AppText>
        ) : null}
      </View>
    ),
  },
  {
    title: 'Service',
    value: ({ lines }) => lines.map(({ name }) => name).join(', '),
    share: 2,
    folds: 1,
    draw: ({ lines }) => (
      <View>
        <AppText translate={false} numberOfLines={1}>
          {lines.map(({ name }) => name).join(', ')}
        </AppText>
        <AppText translate={false} muted variant="caption">
          {lines.map(amountText).join(' · ')}
        </AppText>
      </View>
    ),
  },
  {
    title: 'Status / Promise',
    value: (ticket) => stageChipOf(ticket).label,
    isWord: true,
    share: 1.8,
    draw: (ticket) => (
      <View style={atoms.gapXs}>
        <KitStatusChip {...stageChipOf(ticket)} />
        <AppText muted variant="caption">
          {fillText('Due {time}', { time: promiseText(ticket.promisedAt) })}
        </AppText>
        {ticket.notices.length > 0 ? (
          <AppText muted variant="caption">
            {toldOf(ticket)}
          </AppText>
        ) : null}
      </View>
    ),
  },
  {
    title: 'Balance / Action',
    value: ({ balanceDue }) => balanceDue,
    text: ({ balanceDue }) => formatPeso(balanceDue),
    isNumber: true,
    draw: (ticket) => <AppText style={styles.due}>{owedOf(ticket)}</AppText>,
    share: 1.3,
  },
];

interface TicketListProps {
  branch: BranchScope;
  acts: TicketActs;
  /** The text that was looked for on the board. */
  search: string;
  /** Why there are none. */
  noLoads: string;
  onOpen: (id: string) => void;
  /** Absent for those who may not. */
  onReceive?: () => void;
}

/** Every bag that ever came in, the newest first. */
export function TicketList({ branch, acts, search, noLoads, onOpen, onReceive }: TicketListProps) {
  const [filters, setFilters] = useState({ search });
  const isWide = useWindowDimensions().width >= breakpoints.mobile;
  const [asked, setAsked] = useState<LaundryTicket>();
  const step = asked && acts.stepOf(asked);
  const say = useVisibleText();
  const choices = asked
    ? [
        ...(step ? [{ label: step.label, run: step.run }] : []),
        ...(asked.status === 'ready' ? [{ label: 'Notify customer', run: () => void acts.tell(asked) }] : []),
        { label: 'Log issue', run: () => acts.log(asked) },
      ]
    : [];
  const found = useRecordPages<LaundryTicket>({
    of: branch,
    by: filters,
    domains: ['operations'],
    page: (after, limit) => laundryTickets.page({ ...branch, ...filters }, { after, limit }),
  });
  return (
    <>
      <RecordList
        found={found}
        columns={columns}
        onOpen={({ id }) => onOpen(id)}
        card={(ticket) => (
          <View style={atoms.fill}>
            <KitListRow
              last
              translate={false}
              title={`${ticket.tag} · ${ticket.customerName}`}
              subtitle={ticket.lines.map((line) => `${amountText(line)} ${line.name}`).join(' · ')}
              meta={promiseText(ticket.promisedAt)}
              right={say(owedOf(ticket))}
              chip={<KitStatusChip {...stageChipOf(ticket)} />}
            />
          </View>
        )}
        aside={(ticket) => {
          const step = acts.stepOf(ticket);
          return (
            <View style={[atoms.line, styles.acts]}>
              {step && isWide ? (
                <KitButton
                  compact
                  tone="secondary"
                  label={step.label}
                  busy={acts.moving === ticket.id}
                  onPress={step.run}
                  style={styles.step}
                />
              ) : null}
              <KitIconButton
                aria-label={fillText('Actions for {number}', { number: ticket.tag })}
                icon={<MoreHorizontal size={22} color={colors.brand} />}
                onPress={() => setAsked(ticket)}
              />
            </View>
          );
        }}
        filters={{
          fields: [{ name: 'search', label: 'Tag, customer or service', kind: 'text' }],
          values: filters,
          onChange: setFilters,
        }}
        acts={onReceive && [{ label: 'Receive a load', onPress: onReceive }]}
        exported={{ fileName: 'laundry-tickets', title: 'Laundry tickets' }}
        empty={{
          title: filters.search ? fillText('No bag matches “{text}”.', { text: filters.search }) : noLoads,
        }}
      />
      <ChoiceMenu
        visible={asked !== undefined}
        title={asked ? `${asked.tag} · ${asked.customerName}` : ''}
        closeName="Close"
        choices={choices.map(({ label, run }) => ({
          key: label,
          label,
          onPress() {
            setAsked(undefined);
            run();
          },
        }))}
        onClose={() => setAsked(undefined)}
      />
    </>
  );
}

const styles = StyleSheet.create({
  acts: { paddingRight: spacing.sm },
  step: { width: 150 },
  due: { textAlign: 'right' },
});
