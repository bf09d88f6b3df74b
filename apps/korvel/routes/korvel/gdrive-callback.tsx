import { useLocalSearchParams } from 'expo-router';
import { GDriveCallbackScreen } from '@/apps/korvel/screens/files/GDriveCallbackScreen';

const first = (value: string | string[] | undefined) => (Array.isArray(value) ? value[0] : value);

export default function GoogleDriveCallbackRoute() {
  const { code, error, state } = useLocalSearchParams();
  return <GDriveCallbackScreen code={first(code)} error={first(error)} state={first(state)} />;
}
