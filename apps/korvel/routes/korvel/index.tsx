import { useLocalSearchParams } from 'expo-router';
import { LaunchRouter } from '@/apps/korvel/screens/session/LaunchRouter';
import { firstValue } from '@/apps/korvel/services/shell/firstValue';

export default function KorvelWelcomeRoute() {
  const params = useLocalSearchParams();
  return <LaunchRouter installedVertical={firstValue(params.installedVertical)} />;
}
