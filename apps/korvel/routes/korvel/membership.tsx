import { useKorvelRole } from '@/apps/korvel/components/session/useKorvelRole';
import { MembershipScreen } from '@/apps/korvel/screens/customers/MembershipScreen';

export default function KorvelMembershipRoute() {
  return <MembershipScreen role={useKorvelRole()} />;
}
