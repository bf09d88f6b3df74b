import { lazy, Suspense, useEffect, useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { useCan } from '@/apps/korvel/components/session/useCan';
import { useContactLost } from '@/apps/korvel/components/sync/useContactLost';
import {
  isDeviceOnline,
  onConnectivityChange,
  peekDeviceOnline,
} from '@/apps/korvel/services/cloud/connectivity';
import { fillText } from '@/platform/values/filledText';
import { nearTimeText } from '@/platform/values/timeTexts';
import { AppText } from '@/ui/AppText';
import { Tappable } from '@/ui/Tappable';
import { colors, fontSize, fontWeight, radii, spacing } from '@/ui/tokens';

export interface KorvelSyncStatusPillProps {
  /** "onAccent" is for a coloured header. */
  variant?: 'default' | 'onAccent';
  compact?: boolean;
  /** Says nothing while all is well. */
  isQuiet?: boolean;
}

const BackupNowDialog = lazy(() => import('./backup/BackupNowDialog'));

/** Whether the cloud is within reach. For whoever runs the business it leads to what waits for the cloud, and to a backup. */
export function KorvelSyncStatusPill({
  variant = 'default',
  compact = false,
  isQuiet = false,
}: KorvelSyncStatusPillProps) {
  const lostSince = useContactLost();
  const mayBackUp = useCan('settings.manage');
  const [isOpen, setOpen] = useState(false);
  const [isConnected, setConnected] = useState(peekDeviceOnline);
  useEffect(() => {
    let shown = true;
    const show = (state: boolean) => shown && setConnected(state);
    isDeviceOnline().then(show, () => undefined);
    const unsubscribe = onConnectivityChange(show);
    return () => {
      shown = false;
      unsubscribe();
    };
  }, []);
  // A router without a line keeps the device connected, and nothing reaches the cloud.
  const online = isConnected !== false && lostSince === undefined;
  if (online && isQuiet) return null;
  const look = [styles.pill, compact && styles.compact, variant === 'onAccent' && styles.onAccent];
  const content = (
    <>
      <View style={[styles.dot, { backgroundColor: online ? '#22C55E' : '#F59E0B' }]} />
      <AppText style={[styles.text, compact && styles.compactText]}>
        {online
          ? 'Online'
          : lostSince && !compact
            ? fillText('Offline since {time}', { time: nearTimeText(lostSince) })
            : 'Offline'}
      </AppText>
    </>
  );
  // Nobody knows yet: its room is kept, or the buttons beside it would move.
  if (isConnected === null) {
    return (
      <View aria-hidden style={[look, styles.unseen]}>
        {content}
      </View>
    );
  }
  if (!mayBackUp) {
    return (
      <View role="status" style={look}>
        {content}
      </View>
    );
  }
  return (
    <>
      <Tappable
        hitSlop={touchRoom}
        pressedStyle={styles.pressed}
        onPress={() => setOpen(true)}
        // The code of the dialog may take a moment to come.
        aria-busy={isOpen}
        style={[look, isOpen && styles.pressed]}
      >
        {content}
      </Tappable>
      {isOpen ? (
        <Suspense>
          <BackupNowDialog onClose={() => setOpen(false)} />
        </Suspense>
      ) : null}
    </>
  );
}

const touchRoom = { top: 11, bottom: 11, left: 4, right: 4 };

const styles = StyleSheet.create({
  pill: {
    flexDirection: 'row',
    alignItems: 'center',
    justifyContent: 'center',
    gap: spacing.sm,
    minHeight: 34,
    paddingHorizontal: spacing.md,
    borderRadius: radii.pill,
    borderWidth: 1,
    borderColor: colors.offlinePillBorder,
    backgroundColor: colors.offlinePillBg,
  },
  compact: { gap: 5, minHeight: 22, paddingHorizontal: 9 },
  onAccent: { borderColor: 'transparent', backgroundColor: 'rgba(255,255,255,0.92)' },
  pressed: { opacity: 0.72 },
  unseen: { opacity: 0 },
  dot: { width: 8, height: 8, borderRadius: 4 },
  text: { color: colors.offlinePillText, fontSize: fontSize.body, fontWeight: fontWeight.semibold },
  compactText: { fontSize: fontSize.caption, lineHeight: 14 },
});
