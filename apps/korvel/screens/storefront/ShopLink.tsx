import { StyleSheet, useWindowDimensions, View } from 'react-native';
import { QrCode } from '@/apps/korvel/components/customers/QrCode';
import type { ShopStatus } from '@/apps/korvel/offline/storefront/storefrontRecords';
import type { ShopKind } from '@/apps/korvel/services/storefront/shopCloud';
import { shopAddress } from '@/apps/korvel/services/storefront/shopLinks';
import { openLink } from '@/platform/page/links';
import { sendText } from '@/platform/paper/sendText';
import { AppText } from '@/ui/AppText';
import { atoms } from '@/ui/atoms';
import { KitButton } from '@/ui/kit/KitButton';
import { KitSectionCard } from '@/ui/kit/KitSectionCard';
import { KitStatusChip } from '@/ui/kit/KitStatusChip';
import { useVisibleText } from '@/ui/language/useVisibleText';
import { colors, fontSize, fontWeight, spacing } from '@/ui/tokens';
import { statusChip } from './shopWords';

interface ShopLinkProps {
  kind: ShopKind;
  shop: { slug: string; displayName: string; status: ShopStatus };
  /** More buttons for the shop. */
  children?: React.ReactNode;
}

const ROOM_BESIDE = 560;

/** How customers get to a shop: a link to send, and a code to hang at the door. */
export function ShopLink({ kind, shop, children }: ShopLinkProps) {
  const say = useVisibleText();
  const isNarrow = useWindowDimensions().width < ROOM_BESIDE;
  const url = shopAddress(kind, shop.slug);
  return (
    <KitSectionCard>
      <View style={[styles.card, isNarrow && styles.narrow]}>
        <View style={styles.words}>
          <AppText style={styles.eyebrow}>CUSTOMER STOREFRONT</AppText>
          <View style={atoms.lineWrap}>
            <AppText role="heading" translate={false} style={styles.name}>
              {shop.displayName}
            </AppText>
            <KitStatusChip {...statusChip(shop.status)} />
          </View>
          <AppText translate={false} selectable numberOfLines={2} muted>
            {url}
          </AppText>
          {shop.status === 'draft' ? (
            <AppText style={styles.closed}>Nobody can open this link yet: publish the store first.</AppText>
          ) : null}
          <View style={[atoms.wrap, styles.acts]}>
            <KitButton
              compact
              label="Share link"
              onPress={() => void sendText({ title: shop.displayName, url })}
            />
            <KitButton compact tone="secondary" label="Preview store" onPress={() => void openLink(url)} />
            {children}
          </View>
        </View>
        <QrCode value={url} size={132} name={say('QR code of your store')} />
      </View>
    </KitSectionCard>
  );
}

const styles = StyleSheet.create({
  card: { flexDirection: 'row', gap: spacing.lg, alignItems: 'center' },
  narrow: { flexDirection: 'column', alignItems: 'stretch' },
  words: { flexShrink: 1, flexGrow: 1, minWidth: 0, gap: spacing.xs },
  eyebrow: { color: colors.brandDark, fontSize: 12, lineHeight: 16, fontWeight: fontWeight.semibold },
  name: { fontSize: fontSize.title, fontWeight: fontWeight.bold },
  closed: { color: '#9A5200' },
  acts: { paddingTop: spacing.sm },
});

/** Posters hang on the wall, and customers have saved the link. */
export const OldLinkNote = ({ isChanged }: { isChanged: boolean }) =>
  isChanged ? (
    <AppText variant="caption" style={atoms.danger}>
      Links and QR codes with the old name go on leading to your store.
    </AppText>
  ) : null;
