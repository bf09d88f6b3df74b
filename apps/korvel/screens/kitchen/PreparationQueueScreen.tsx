import { useEffect, useState } from 'react';
import { StyleSheet, useWindowDimensions, View } from 'react-native';
import { useLanRelay } from '@/apps/korvel/components/devices/useLanRelay';
import { sayFailure } from '@/apps/korvel/components/forms/sayFailure';
import { KorvelShell } from '@/apps/korvel/components/shell/KorvelShell';
import { useLoaded } from '@/apps/korvel/components/sync/useLoaded';
import { useMinute } from '@/apps/korvel/components/sync/useMinute';
import { useBusinessWorkspace } from '@/apps/korvel/components/workspace/BusinessWorkspaceProvider';
import { pageName } from '@/apps/korvel/services/navigation/pageNames';
import { type KitchenCard, latenessOf, minutesSince } from '@/apps/korvel/services/preparation/kitchenCards';
import {
  type KitchenQueue,
  kitchenQueueService,
} from '@/apps/korvel/services/preparation/kitchenQueueService';
import { kitchenStation } from '@/apps/korvel/services/preparation/kitchenStation';
import { keepScreenOn } from '@/platform/device/wakeLock';
import { clockText } from '@/platform/values/timeTexts';
import { AppText } from '@/ui/AppText';
import { KitEmptyState } from '@/ui/kit/KitEmptyState';
import { LoadingSpinner } from '@/ui/lists/LoadingSpinner';
import { breakpoints, colors, fontWeight } from '@/ui/tokens';
import { CompletedTickets } from './CompletedTickets';
import { KitchenSettings } from './KitchenSettings';
import { QueueStrip } from './QueueStrip';
import { StepMenu } from './StepMenu';
import { useNewOrders } from './useNewOrders';
import { useQueueActs } from './useQueueActs';
import { Wall } from './Wall';

/** Nobody waits any more for what was handed over. */
const stillWaiting = (queue: KitchenQueue | undefined) =>
  queue?.cards.filter(({ status }) => status !== 'cancelled' && status !== 'picked_up') ?? [];

/** The wall of a kitchen or a bar. */
export function PreparationQueueScreen() {
  const { businessId, branchId, vertical } = useBusinessWorkspace();
  const branch = { businessId, branchId };
  const stored = kitchenStation.of(businessId, branchId);
  const { value: kept, again } = useLoaded({ of: branch, load: () => stored.load() });
  const station = kept || undefined;
  const { value: queue } = useLoaded({
    of: kept === undefined ? undefined : branch,
    by: station,
    domains: ['operations'],
    load: () => kitchenQueueService.getQueue(branch, station),
  });
  const now = useMinute();
  const [menuOf, setMenuOf] = useState<KitchenCard>();
  const [open, setOpen] = useState<'completed' | 'settings'>();
  const close = () => setOpen(undefined);
  const { acts, busy, finished } = useQueueActs(branch, setMenuOf);
  useNewOrders(branch, queue, station);
  useLanRelay(branch, 'Kitchen display', { mayHost: true });
  useEffect(keepScreenOn, []);

  const waiting = stillWaiting(queue);
  const late = waiting.filter(
    ({ receivedAt }) => queue && latenessOf(minutesSince(receivedAt, now), queue.sla) === 'red',
  );
  const strip = (
    <QueueStrip
      waiting={waiting.length}
      late={late.length}
      completed={queue?.completedCount ?? 0}
      stations={queue?.stations ?? []}
      station={station}
      onStation={(name = '') => void stored.save(name).then(again, sayFailure('Station not changed'))}
      onCompleted={() => setOpen('completed')}
    />
  );
  return (
    <KorvelShell
      title={pageName('/korvel/preparation', vertical)}
      fillHeight
      showHeader
      preferCompactSidebar
      headerExtra={<Clock now={now} />}
      onHeaderMore={() => setOpen('settings')}
    >
      <View style={styles.screen}>
        {queue ? (
          <Wall queue={queue} now={now} busy={busy} finished={finished} acts={acts} strip={strip}>
            {queue.cards.length === 0 ? (
              <KitEmptyState
                title="Nothing to prepare."
                subtitle="New orders appear here by themselves, with a sound."
              />
            ) : null}
          </Wall>
        ) : (
          // The strip is not shown yet: "0 orders" would be an answer.
          <LoadingSpinner />
        )}
      </View>
      {menuOf ? (
        <StepMenu
          card={menuOf}
          onChoose={(status) => {
            setMenuOf(undefined);
            acts.step(menuOf, status);
          }}
          onClose={() => setMenuOf(undefined)}
        />
      ) : null}
      {open === 'completed' ? <CompletedTickets branch={branch} onClose={close} /> : null}
      {open === 'settings' && queue ? (
        <KitchenSettings branch={branch} sla={queue.sla} onClose={close} />
      ) : null}
    </KorvelShell>
  );
}

/** Read from across the kitchen; on a phone the name of the page needs the room. */
function Clock({ now }: { now: number }) {
  const isPhone = useWindowDimensions().width < breakpoints.mobile;
  return (
    <AppText translate={false} style={[styles.clock, isPhone && styles.smallClock]}>
      {clockText(now).replace(/ [AP]M$/, '')}
    </AppText>
  );
}

const styles = StyleSheet.create({
  screen: { flex: 1, minHeight: 0 },
  clock: {
    fontSize: 28,
    lineHeight: 34,
    fontWeight: fontWeight.bold,
    fontVariant: ['tabular-nums'],
    color: colors.textOnBrand,
  },
  smallClock: { fontSize: 18, lineHeight: 24 },
});
