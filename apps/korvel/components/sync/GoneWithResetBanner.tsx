import { useState } from 'react';
import { View } from 'react-native';
import { ActivityRow } from '@/apps/korvel/components/activity/ActivityRow';
import { sayFailure } from '@/apps/korvel/components/forms/sayFailure';
import { DetailsDialog } from '@/apps/korvel/components/lists/DetailsDialog';
import { BannerStrip } from '@/apps/korvel/components/shell/banners/BannerStrip';
import { useBusinessWorkspace } from '@/apps/korvel/components/workspace/BusinessWorkspaceProvider';
import { goneWithResets } from '@/apps/korvel/services/sync/syncStores';
import { confirm } from '@/platform/device/dialogs';
import { fillText } from '@/platform/values/filledText';
import { nearTimeText } from '@/platform/values/timeTexts';
import { AppText } from '@/ui/AppText';
import { KitButton } from '@/ui/kit/KitButton';
import { useAction } from '@/ui/useAction';
import { useLoaded } from './useLoaded';

const PAGE = 50;
const WHY = 'The branch was reset before this device had sent everything. Enter again what still counts.';

/** Whoever works at a device that had yet to send something when its branch was reset reads here what to enter again, until somebody has put the list aside. */
export function GoneWithResetBanner() {
  const { businessId, branchId } = useBusinessWorkspace();
  const [isOpen, setOpen] = useState(false);
  const [limit, setLimit] = useState(PAGE);
  const { action, act } = useAction<'put aside'>(sayFailure('This was not saved.'));
  const { value: events = [], again } = useLoaded({
    of: businessId ? { businessId, branchId } : undefined,
    // A device that is emptied says so of its sales.
    domains: ['transactions'],
    load: async () => {
      const lists = await goneWithResets.load();
      return lists.flatMap((list) => (list.branchId === branchId ? list.events : []));
    },
  });
  if (events.length === 0) return null;

  async function putAside() {
    const isSure = await confirm({
      title: 'Put this list aside?',
      message: 'What is in it is nowhere else.',
      confirmLabel: 'Put it aside',
    });
    if (!isSure) return;
    await goneWithResets.update((lists) => lists.filter((list) => list.branchId !== branchId));
    setOpen(false);
    again();
  }

  const left = events.length - limit;
  return (
    <BannerStrip title="Deleted with the reset" detail={WHY}>
      <KitButton compact label="See them" onPress={() => setOpen(true)} />
      {isOpen ? (
        <DetailsDialog title="Deleted with the reset" onClose={() => setOpen(false)}>
          <AppText muted>{WHY}</AppText>
          <View>
            {events.slice(0, limit).map((event) => (
              <ActivityRow key={event.id} event={event} time={nearTimeText(event.createdAt)} />
            ))}
          </View>
          {left > 0 ? (
            <KitButton
              tone="secondary"
              label={fillText('Load {count} more', { count: Math.min(PAGE, left) })}
              onPress={() => setLimit(limit + PAGE)}
            />
          ) : null}
          <KitButton
            tone="secondary"
            label="Put it aside"
            busy={action !== null}
            onPress={() => act('put aside', putAside)}
          />
        </DetailsDialog>
      ) : null}
    </BannerStrip>
  );
}
