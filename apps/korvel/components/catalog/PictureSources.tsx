import Shapes from 'lucide-react-native/icons/shapes';
import { useState } from 'react';
import { PictureButtons, type PictureButtonsProps } from '@/apps/korvel/components/forms/PictureButtons';
import { productIconKeyFromUri } from '@/apps/korvel/services/catalog/productIcons';
import { KitButton } from '@/ui/kit/KitButton';
import { colors } from '@/ui/tokens';
import { ProductIconPickerModal } from './icons/ProductIconPickerModal';

export interface PictureSourcesProps extends PictureButtonsProps {
  of: { name: string; thumbnailUri?: string };
  onIcon: (key: string, close: () => void) => void;
}

/** The ways to a product's picture: taken, chosen, or one of the built-in icons. */
export function PictureSources({ of, onIcon, children, ...buttons }: PictureSourcesProps) {
  /**
   * The product that the icon is for: it gets the icon also when another one has come up behind the dialog.
   */
  const [choosing, setChoosing] = useState<Pick<PictureSourcesProps, 'of' | 'onIcon'>>();
  const close = () => setChoosing(undefined);
  return (
    <>
      <PictureButtons {...buttons}>
        <KitButton
          compact
          tone="secondary"
          label="Icon"
          icon={<Shapes size={16} color={colors.brand} />}
          disabled={buttons.disabled}
          onPress={() => setChoosing({ of, onIcon })}
        />
        {children}
      </PictureButtons>
      <ProductIconPickerModal
        visible={choosing !== undefined}
        productName={choosing?.of.name}
        selectedKey={productIconKeyFromUri(choosing?.of.thumbnailUri)}
        busy={Boolean(buttons.busy)}
        onSelect={(key) => choosing?.onIcon(key, close)}
        onClose={close}
      />
    </>
  );
}
