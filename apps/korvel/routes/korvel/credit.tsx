import { useKorvelRole } from '@/apps/korvel/components/session/useKorvelRole';
import { CreditScreen } from '@/apps/korvel/screens/customers/CreditScreen';

export default function KorvelCreditRoute() {
  return <CreditScreen role={useKorvelRole()} />;
}
