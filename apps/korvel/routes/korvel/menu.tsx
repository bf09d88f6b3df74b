import { useLocalSearchParams } from 'expo-router';
import { MenuScreen } from '@/apps/korvel/screens/menu/MenuScreen';

export default function MenuRoute() {
  const { newItem, editProductId, barcode, returnTo } = useLocalSearchParams<Record<string, string>>();
  return (
    <MenuScreen
      key={[newItem, editProductId].join()}
      opensNew={newItem === '1'}
      productId={editProductId}
      barcode={barcode}
      returnsToPos={returnTo === 'pos'}
    />
  );
}
