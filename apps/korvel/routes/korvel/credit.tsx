import { CreditScreen } from '@/apps/korvel/screens/customers/CreditScreen';

export default function KorvelCreditRoute() {
  return <CreditScreen />;
}
