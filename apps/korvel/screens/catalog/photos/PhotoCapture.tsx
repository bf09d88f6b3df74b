import Camera from 'lucide-react-native/icons/camera';
import ImageIcon from 'lucide-react-native/icons/image';
import Shapes from 'lucide-react-native/icons/shapes';
import { useState } from 'react';
import { Image, StyleSheet, View } from 'react-native';
import { ProductIconPickerModal } from '@/apps/korvel/components/catalog/icons/ProductIconPickerModal';
import { ProductPicture } from '@/apps/korvel/components/catalog/ProductPicture';
import type { CatalogItem } from '@/apps/korvel/offline/catalog/records';
import { productIconKeyFromUri } from '@/apps/korvel/services/catalog/productIcons';
import { AppText } from '@/ui/AppText';
import { KitButton } from '@/ui/kit/KitButton';
import { colors, fontWeight, radii, spacing } from '@/ui/tokens';
import type { PhotoWork } from './usePhotoWork';

const PICTURE = 168;
const ink = { size: 16, color: colors.brand };

export interface PhotoCaptureProps {
  /** Absent when the list is empty. */
  item: CatalogItem | undefined;
  work: PhotoWork;
}

/** The product whose turn it is, and the ways to its picture. */
export function PhotoCapture({ item, work }: PhotoCaptureProps) {
  const { action, pending, message, take } = work;
  const [iconFor, setIconFor] = useState<CatalogItem>();
  const isBusy = action !== null;
  const shown = pending?.item ?? item;
  if (!shown) return <Message text={message} />;
  return (
    <View style={styles.card}>
      {pending ? (
        <Image
          source={{ uri: pending.image.uri }}
          resizeMode="cover"
          aria-label={shown.name}
          style={styles.photo}
        />
      ) : (
        <View style={styles.icon}>
          <ProductPicture of={shown} size={PICTURE} />
        </View>
      )}
      <View style={styles.words}>
        <AppText translate={false} numberOfLines={2} style={styles.name}>
          {shown.name}
        </AppText>
        <AppText muted translate={false} numberOfLines={1} variant="caption">
          {[shown.categoryName, shown.barcode ?? shown.sku].filter(Boolean).join(' · ')}
        </AppText>
      </View>
      {pending ? (
        <>
          <KitButton label="Save photo and go on" busy={action === 'save'} onPress={work.save} />
          <KitButton tone="quiet" label="Take another" disabled={isBusy} onPress={work.drop} />
        </>
      ) : (
        <>
          <KitButton
            label="Take photo"
            icon={<Camera size={18} color={colors.textOnBrand} />}
            busy={action === 'camera'}
            disabled={isBusy}
            onPress={take('camera')}
          />
          <View style={styles.others}>
            <KitButton
              compact
              tone="secondary"
              label="Choose file"
              icon={<ImageIcon {...ink} />}
              busy={action === 'library'}
              disabled={isBusy}
              onPress={take('library')}
            />
            <KitButton
              compact
              tone="secondary"
              label="Icon"
              icon={<Shapes {...ink} />}
              disabled={isBusy}
              onPress={() => setIconFor(shown)}
            />
            <KitButton
              compact
              tone="secondary"
              label="Skip"
              busy={action === 'skip'}
              disabled={isBusy}
              onPress={work.skip}
            />
          </View>
        </>
      )}
      <Message text={message} />
      <ProductIconPickerModal
        visible={iconFor !== undefined}
        productName={iconFor?.name}
        selectedKey={productIconKeyFromUri(iconFor?.thumbnailUri)}
        busy={isBusy}
        onSelect={(key) => iconFor && work.chooseIcon(iconFor, key, () => setIconFor(undefined))}
        onClose={() => setIconFor(undefined)}
      />
    </View>
  );
}

const Message = ({ text }: { text: string }) =>
  text ? (
    <AppText muted aria-live="polite" variant="caption" style={styles.message}>
      {text}
    </AppText>
  ) : null;

const styles = StyleSheet.create({
  card: {
    gap: spacing.sm,
    padding: spacing.md,
    borderRadius: radii.lg,
    borderWidth: 1,
    borderColor: colors.border,
    backgroundColor: colors.surface,
    alignItems: 'stretch',
  },
  photo: {
    alignSelf: 'center',
    width: PICTURE,
    height: PICTURE,
    borderRadius: PICTURE / 4,
    backgroundColor: colors.surfaceSubtle,
  },
  icon: { alignSelf: 'center' },
  words: { alignItems: 'center' },
  name: { fontSize: 17, lineHeight: 22, fontWeight: fontWeight.bold, textAlign: 'center' },
  others: { flexDirection: 'row', flexWrap: 'wrap', justifyContent: 'center', gap: spacing.sm },
  message: { textAlign: 'center' },
});
