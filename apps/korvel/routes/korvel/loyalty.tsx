import { useKorvelRole } from '@/apps/korvel/components/session/useKorvelRole';
import { LoyaltyScreen } from '@/apps/korvel/screens/customers/LoyaltyScreen';

export default function KorvelLoyaltyRoute() {
  return <LoyaltyScreen role={useKorvelRole()} />;
}
