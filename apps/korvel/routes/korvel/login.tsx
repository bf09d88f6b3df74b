import { useLocalSearchParams } from 'expo-router';
import { KorvelLoginScreen } from '@/apps/korvel/screens/session/LoginScreen';
import { firstValue } from '@/apps/korvel/services/shell/firstValue';

export default function KorvelLoginRoute() {
  const params = useLocalSearchParams();
  const email = firstValue(params.email);
  return (
    <KorvelLoginScreen
      // Another page can come back to this one with the email of the person who is to log in.
      key={email}
      email={email}
      expectedVertical={firstValue(params.expectedVertical)}
      skipRestore={firstValue(params.skipRestore) === '1'}
    />
  );
}
