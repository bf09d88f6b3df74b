import { useLocalSearchParams } from 'expo-router';
import { useKorvelRole } from '@/apps/korvel/components/session/useKorvelRole';
import { ProductsScreen } from '@/apps/korvel/screens/catalog/ProductsScreen';

type Parameters = Partial<Record<'openAdd' | 'editProductId', string>>;

/** Stand-in: dishes, drinks and their prices; what a guest may choose of them, and recipes, get a screen of their own. */
export default function MenuRoute() {
  const { openAdd, editProductId } = useLocalSearchParams<Parameters>();
  return (
    <ProductsScreen
      key={[openAdd, editProductId].join()}
      role={useKorvelRole()}
      isMenu
      opensNew={openAdd === '1'}
      productId={editProductId}
    />
  );
}
