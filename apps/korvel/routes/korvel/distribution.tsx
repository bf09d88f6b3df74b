import { DistributionScreen } from '@/apps/korvel/screens/storefront/DistributionScreen';

export default function KorvelDistributionRoute() {
  return <DistributionScreen />;
}
