import { useLocalSearchParams } from 'expo-router';
import { useKorvelRole } from '@/apps/korvel/components/session/useKorvelRole';
import { ProductsScreen } from '@/apps/korvel/screens/catalog/ProductsScreen';

type Parameters = Partial<Record<'openAdd' | 'editProductId' | 'photoManager' | 'photoScope', string>>;

export default function KorvelProductsRoute() {
  const { openAdd, editProductId, photoManager, photoScope } = useLocalSearchParams<Parameters>();
  const photosOf = photoScope === 'menu' ? 'menu' : 'ingredients';
  return (
    <ProductsScreen
      key={[openAdd, editProductId, photoManager, photoScope].join()}
      role={useKorvelRole()}
      opensNew={openAdd === '1'}
      productId={editProductId}
      photosOf={photoManager === '1' ? photosOf : undefined}
    />
  );
}
