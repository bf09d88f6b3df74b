import { useLocalSearchParams } from 'expo-router';
import { KorvelAuthActionScreen } from '@/apps/korvel/screens/session/AccountActionScreen';
import { firstValue } from '@/apps/korvel/services/shell/firstValue';

export default function KorvelAcceptInvitationRoute() {
  const params = useLocalSearchParams();
  return (
    <KorvelAuthActionScreen
      mode="invite"
      prefillInvitationId={firstValue(params.invitationId)}
      prefillEmail={firstValue(params.email)}
    />
  );
}
