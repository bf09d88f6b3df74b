import { useKorvelRole } from '@/apps/korvel/components/session/useKorvelRole';
import { AccessoriesScreen } from '@/apps/korvel/screens/devices/AccessoriesScreen';

export default function KorvelAccessoriesRoute() {
  return <AccessoriesScreen role={useKorvelRole()} />;
}
