import { useLocalSearchParams } from 'expo-router';
import { SettingsScreen } from '@/apps/korvel/screens/settings/SettingsScreen';
import { firstValue } from '@/apps/korvel/services/shell/firstValue';

export default function KorvelSettingsRoute() {
  const { tab } = useLocalSearchParams();
  return <SettingsScreen initialTab={firstValue(tab)} />;
}
