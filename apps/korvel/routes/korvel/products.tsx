import { useLocalSearchParams } from 'expo-router';
import { ProductsScreen } from '@/apps/korvel/screens/catalog/ProductsScreen';

type Parameters = Partial<
  Record<'openAdd' | 'editProductId' | 'fillsTill' | 'photoManager' | 'photoScope', string>
>;

export default function KorvelProductsRoute() {
  const { openAdd, editProductId, fillsTill, photoManager, photoScope } = useLocalSearchParams<Parameters>();
  const photosOf = photoScope === 'menu' ? 'menu' : 'ingredients';
  return (
    <ProductsScreen
      key={[openAdd, editProductId, fillsTill, photoManager, photoScope].join()}
      opensNew={openAdd === '1'}
      productId={editProductId}
      fillsTill={fillsTill === '1'}
      photosOf={photoManager === '1' ? photosOf : undefined}
    />
  );
}
