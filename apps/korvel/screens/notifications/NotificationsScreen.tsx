import Archive from 'lucide-react-native/icons/archive';
import CheckCheck from 'lucide-react-native/icons/check-check';
import { Fragment, useState } from 'react';
import { ScrollView, StyleSheet, useWindowDimensions, View } from 'react-native';
import { FiguresBeside } from '@/apps/korvel/components/lists/FiguresBeside';
import { useVerifiedKorvelSession } from '@/apps/korvel/components/session/KorvelAccessProvider';
import { useRoleRights } from '@/apps/korvel/components/session/useRoleRights';
import { KorvelShell } from '@/apps/korvel/components/shell/KorvelShell';
import { useMinute } from '@/apps/korvel/components/sync/useMinute';
import { isRouteAllowedForPermissions } from '@/apps/korvel/services/navigation/routeRights';
import {
  filterNotifications,
  type NotificationItem,
} from '@/apps/korvel/services/notifications/notificationItem';
import { confirm } from '@/platform/device/dialogs';
import { businessDateIn, philippineBusinessDate } from '@/platform/values/businessDate';
import { fillText } from '@/platform/values/filledText';
import { AppText } from '@/ui/AppText';
import { atoms } from '@/ui/atoms';
import { cardSurface } from '@/ui/cardSurface';
import { useGuidedTarget } from '@/ui/context/guidedWalkthrough';
import { AdaptiveOptionSelector } from '@/ui/forms/AdaptiveOptionSelector';
import { KitButton } from '@/ui/kit/KitButton';
import { KitEmptyState } from '@/ui/kit/KitEmptyState';
import { KitSectionCard } from '@/ui/kit/KitSectionCard';
import { LoadingSpinner } from '@/ui/lists/LoadingSpinner';
import { breakpoints, colors, fontWeight, radii, spacing } from '@/ui/tokens';
import { NotificationRow } from './NotificationRow';
import { useNotifications } from './useNotifications';

const PAGE = 10;

const FILTERS = [
  { key: 'all', label: 'All' },
  { key: 'unread', label: 'Unread' },
  { key: 'inventory', label: 'Inventory' },
  { key: 'money', label: 'Payment' },
  { key: 'remittance', label: 'Remittance' },
  { key: 'employees', label: 'Employees' },
  { key: 'purchase_orders', label: 'Purchase Orders' },
  { key: 'urgent', label: 'Urgent' },
  { key: 'sync', label: 'Sync' },
] as const;

function byDay(items: readonly NotificationItem[]) {
  const [today, yesterday] = [philippineBusinessDate(), businessDateIn(-1)];
  const titleOf = ({ createdAt }: NotificationItem) => {
    const day = philippineBusinessDate(createdAt);
    return day >= today ? 'Today' : day === yesterday ? 'Yesterday' : 'Earlier';
  };
  return (['Today', 'Yesterday', 'Earlier'] as const)
    .map((title) => ({ title, items: items.filter((item) => titleOf(item) === title) }))
    .filter((group) => group.items.length > 0);
}

/** Lists what somebody in the branch should know, newest first, each with the way to where it is settled. */
export function NotificationsScreen() {
  const now = useMinute();
  const isWide = useWindowDimensions().width >= breakpoints.tablet;
  const session = useVerifiedKorvelSession();
  const { permissions } = useRoleRights(session?.role, session);
  const feed = useNotifications();
  const { items = [], action } = feed;
  const [filter, setFilter] = useState('all');
  const [limit, setLimit] = useState(PAGE);
  const [openId, setOpenId] = useState<string>();
  const summary = useGuidedTarget('notifications:summary');
  const filters = useGuidedTarget('notifications:filters');
  const list = useGuidedTarget('notifications:list');

  const unread = items.filter(({ read }) => !read).length;
  const filtered = filterNotifications(items, filter);
  const shown = filtered.slice(0, limit);
  const left = filtered.length - shown.length;

  function toggle(item: NotificationItem) {
    const opens = openId !== item.id;
    setOpenId(opens ? item.id : undefined);
    if (opens && !item.read) feed.markRead(item);
  }

  async function clearAll() {
    const isSure = await confirm({
      title: 'Put all notifications aside?',
      message: 'What comes later is shown again, reminders too.',
      confirmLabel: 'Clear All',
    });
    if (!isSure) return;
    setOpenId(undefined);
    setLimit(PAGE);
    await feed.clearAll();
  }

  const canOpen = ({ relatedRoute }: NotificationItem) =>
    relatedRoute !== undefined && isRouteAllowedForPermissions(relatedRoute, permissions);

  const head = (
    <View ref={summary.ref} onLayout={summary.onLayout} style={[atoms.gapMd, isWide && styles.summary]}>
      <View style={isWide ? atoms.gapMd : atoms.lineMd}>
        <AppText role="heading" aria-live="polite" style={[styles.unread, !isWide && atoms.fill]}>
          {feed.items ? fillText('{count} unread', { count: unread }) : ''}
        </AppText>
        <View ref={filters.ref} onLayout={filters.onLayout} style={!isWide && styles.filter}>
          <AdaptiveOptionSelector
            accessibilityLabel="Filter notifications"
            options={FILTERS}
            selectedKey={filter}
            onSelect={(key) => {
              setFilter(key);
              setLimit(PAGE);
            }}
            minWidth={0}
          />
        </View>
      </View>
      <View style={atoms.row}>
        <KitButton
          compact
          tone="secondary"
          label={action === 'marking' ? 'Marking…' : 'Mark All Read'}
          icon={<CheckCheck size={18} color={colors.brand} />}
          disabled={unread === 0 || action !== null}
          onPress={() => void feed.markAllRead()}
          style={atoms.fill}
        />
        <KitButton
          compact
          tone="secondary"
          label={action === 'clearing' ? 'Clearing…' : 'Clear All'}
          icon={<Archive size={18} color={colors.brand} />}
          disabled={items.length === 0 || action !== null}
          onPress={() => void clearAll()}
          style={atoms.fill}
        />
      </View>
    </View>
  );

  const body = feed.isFailed ? (
    <KitSectionCard>
      <KitEmptyState
        title="Notifications unavailable"
        subtitle="Notifications could not load from local storage."
        action={{ label: 'Try again', onPress: feed.again }}
      />
    </KitSectionCard>
  ) : feed.items === undefined ? (
    <LoadingSpinner label="Loading notifications..." />
  ) : filtered.length === 0 ? (
    <KitSectionCard>
      <KitEmptyState title="You're all caught up" subtitle="No matching local business alerts right now." />
    </KitSectionCard>
  ) : (
    byDay(shown).map((group) => (
      <Fragment key={group.title}>
        <AppText role="heading" aria-level={2} style={styles.day}>
          {group.title}
        </AppText>
        <View style={styles.card}>
          {group.items.map((item, index) => (
            <View key={item.id} style={index > 0 && styles.next}>
              <NotificationRow
                item={item}
                expanded={item.id === openId}
                now={now}
                branchName={session?.branchName}
                canOpen={canOpen(item)}
                onToggle={toggle}
                onMarkRead={item.read ? feed.markUnread : feed.markRead}
                onDismiss={(dismissed) => {
                  setOpenId(undefined);
                  feed.dismiss(dismissed);
                }}
                walkthroughAnchor={item === shown[0]}
              />
            </View>
          ))}
        </View>
      </Fragment>
    ))
  );

  return (
    <KorvelShell title="Notifications" subtitle="Real business alerts saved offline." fillHeight showHeader>
      <FiguresBeside figures={head}>
        {(above) => (
          <ScrollView contentContainerStyle={styles.page}>
            {above}
            <View ref={list.ref} onLayout={list.onLayout} style={atoms.gapSm}>
              {body}
              {left > 0 ? (
                <KitButton
                  tone="secondary"
                  label={fillText('Load {count} more', { count: Math.min(PAGE, left) })}
                  onPress={() => setLimit(limit + PAGE)}
                />
              ) : null}
            </View>
          </ScrollView>
        )}
      </FiguresBeside>
    </KorvelShell>
  );
}

const styles = StyleSheet.create({
  // At the end, room for what floats over it.
  page: {
    width: '100%',
    maxWidth: 820,
    alignSelf: 'center',
    gap: spacing.md,
    padding: spacing.md,
    paddingBottom: 96,
  },
  summary: { padding: spacing.lg, borderRadius: radii.xl, ...cardSurface },
  unread: { color: colors.text, fontSize: 22, lineHeight: 28, fontWeight: fontWeight.bold },
  filter: { width: 160 },
  day: {
    marginTop: spacing.xs,
    paddingHorizontal: spacing.xs,
    color: colors.textMuted,
    fontSize: 13,
    lineHeight: 18,
    fontWeight: fontWeight.semibold,
  },
  card: { overflow: 'hidden', borderRadius: radii.xl, ...cardSurface },
  next: { borderTopWidth: 1, borderTopColor: colors.border },
});
