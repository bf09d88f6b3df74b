import { useLocalSearchParams } from 'expo-router';
import { KorvelLoginScreen } from '@/apps/korvel/screens/session/LoginScreen';
import { firstValue } from '@/apps/korvel/services/shell/firstValue';

export default function KorvelLoginRoute() {
  const params = useLocalSearchParams();
  return (
    <KorvelLoginScreen
      email={firstValue(params.email)}
      expectedVertical={firstValue(params.expectedVertical)}
      skipRestore={firstValue(params.skipRestore) === '1'}
    />
  );
}
