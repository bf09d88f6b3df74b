import { LoyaltyScreen } from '@/apps/korvel/screens/customers/LoyaltyScreen';

export default function KorvelLoyaltyRoute() {
  return <LoyaltyScreen />;
}
