import { useLocalSearchParams } from 'expo-router';
import { NoAccountFoundScreen } from '@/apps/korvel/screens/session/NoAccountScreen';
import { firstValue } from '@/apps/korvel/services/shell/firstValue';

export default function KorvelNoAccountRoute() {
  const params = useLocalSearchParams();
  return <NoAccountFoundScreen email={firstValue(params.email)} />;
}
