import { useLocalSearchParams } from 'expo-router';
import { KorvelAuthActionScreen } from '@/apps/korvel/screens/session/AccountActionScreen';
import { firstValue } from '@/apps/korvel/services/shell/firstValue';

export default function KorvelVerifyEmailRoute() {
  const params = useLocalSearchParams();
  return <KorvelAuthActionScreen mode="verify" prefillEmail={firstValue(params.email)} />;
}
