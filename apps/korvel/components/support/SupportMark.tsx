import Headset from 'lucide-react-native/icons/headset';
import { StyleSheet, View } from 'react-native';
import { fillText } from '@/platform/values/filledText';
import { AppText } from '@/ui/AppText';
import { colors, fontWeight } from '@/ui/tokens';

export const nameOfChat = (unread: number): string => {
  if (unread === 0) return 'Open support chat';
  return fillText(
    unread === 1 ? 'Open support chat, 1 unread message' : 'Open support chat, {count} unread messages',
    { count: unread },
  );
};

/** The round sign of the support team, with how many of their answers wait. */
export function SupportMark({ size, unread = 0 }: { size: number; unread?: number }) {
  return (
    <View style={[styles.mark, { width: size, height: size, borderRadius: size / 2 }]}>
      <Headset size={size * 0.48} color={colors.textOnBrand} strokeWidth={2} />
      {unread > 0 ? (
        <View style={styles.badge}>
          <AppText translate={false} style={styles.count}>
            {unread > 99 ? '99+' : unread}
          </AppText>
        </View>
      ) : null}
    </View>
  );
}

const styles = StyleSheet.create({
  // The ring sets it off a header of its own colour.
  mark: {
    alignItems: 'center',
    justifyContent: 'center',
    borderWidth: 1.5,
    borderColor: colors.surface,
    backgroundColor: colors.brand,
  },
  badge: {
    position: 'absolute',
    top: -4,
    right: -4,
    minWidth: 22,
    height: 22,
    alignItems: 'center',
    justifyContent: 'center',
    paddingHorizontal: 5,
    borderWidth: 2,
    borderColor: colors.surface,
    borderRadius: 11,
    backgroundColor: colors.danger,
  },
  count: { color: colors.textOnBrand, fontSize: 11, lineHeight: 14, fontWeight: fontWeight.bold },
});
