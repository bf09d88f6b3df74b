import { StyleSheet, View } from 'react-native';
import { ProductPicture, type ProductPictureProps } from '@/apps/korvel/components/catalog/ProductPicture';
import { formatPrice } from '@/platform/values/money';
import { wholeSizes } from '@/platform/values/wholeSizes';
import { AppText } from '@/ui/AppText';
import { atoms } from '@/ui/atoms';
import { useVisibleText } from '@/ui/language/useVisibleText';
import { colors, fontSize, fontWeight, spacing } from '@/ui/tokens';

export interface ProductRowProps {
  picture: ProductPictureProps['of'];
  name: string;
  details: string;
  /** Behind the details: "service" has a word of its own, "kg" has none. */
  unit?: string;
  price?: number;
  /** Under the price: what is missing, or that all is well. */
  note?: { label: string; tone: 'danger' | 'warning' | 'success' | 'neutral' };
}

export const colorOfNote = (tone: NonNullable<ProductRowProps['note']>['tone']): string =>
  tone === 'neutral' ? colors.textMuted : colors[tone];

/** A product in a list of cards. Its name has room for the size, which is all that tells it from the next one. */
export function ProductRow({ picture, name, details, unit, price, note }: ProductRowProps) {
  const say = useVisibleText();
  return (
    <View style={styles.row}>
      <ProductPicture of={picture} size={44} />
      <View style={atoms.fill}>
        <AppText translate={false} numberOfLines={3} style={styles.name}>
          {wholeSizes(name)}
        </AppText>
        <AppText translate={false} muted numberOfLines={2} style={styles.details}>
          {unit ? `${details} · ${say(unit)}` : details}
        </AppText>
      </View>
      <View style={styles.end}>
        {price === undefined ? null : (
          <AppText translate={false} style={styles.price}>
            {formatPrice(price)}
          </AppText>
        )}
        {note ? (
          <AppText style={[styles.details, { color: colorOfNote(note.tone) }]}>{note.label}</AppText>
        ) : null}
      </View>
    </View>
  );
}

const styles = StyleSheet.create({
  row: { flexDirection: 'row', alignItems: 'center', gap: spacing.md, paddingVertical: 10 },
  name: { fontSize: fontSize.bodyLarge, lineHeight: 18, fontWeight: fontWeight.semibold },
  details: { fontSize: 12, lineHeight: 16 },
  end: { alignItems: 'flex-end' },
  price: { fontSize: fontSize.bodyLarge, fontWeight: fontWeight.bold, fontVariant: ['tabular-nums'] },
});
