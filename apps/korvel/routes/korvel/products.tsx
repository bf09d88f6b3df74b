import { useLocalSearchParams } from 'expo-router';
import { useKorvelRole } from '@/apps/korvel/components/session/useKorvelRole';
import { ProductsScreen } from '@/apps/korvel/screens/catalog/ProductsScreen';

export default function KorvelProductsRoute() {
  const { openAdd, editProductId } = useLocalSearchParams<{ openAdd?: string; editProductId?: string }>();
  return (
    <ProductsScreen
      key={`${openAdd}:${editProductId}`}
      role={useKorvelRole()}
      opensNew={openAdd === '1'}
      productId={editProductId}
    />
  );
}
