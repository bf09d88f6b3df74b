import { useKorvelRole } from '@/apps/korvel/components/session/useKorvelRole';
import { DistributionScreen } from '@/apps/korvel/screens/storefront/DistributionScreen';

export default function KorvelDistributionRoute() {
  return <DistributionScreen role={useKorvelRole()} />;
}
