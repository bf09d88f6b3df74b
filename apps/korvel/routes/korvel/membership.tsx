import { MembershipScreen } from '@/apps/korvel/screens/customers/MembershipScreen';

export default function KorvelMembershipRoute() {
  return <MembershipScreen />;
}
