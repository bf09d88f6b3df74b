import { AccessoriesScreen } from '@/apps/korvel/screens/devices/AccessoriesScreen';

export default function KorvelAccessoriesRoute() {
  return <AccessoriesScreen />;
}
