import { useLocalSearchParams } from 'expo-router';
import { DeviceConnectScreen } from '@/apps/korvel/screens/session/connect/DeviceConnectScreen';

type Query = Partial<Record<'pair' | 'seat' | 'proof', string | string[]>>;

const first = (value?: string | string[]) => (Array.isArray(value) ? value[0] : value);

export default function KorvelDeviceConnectRoute() {
  const { pair, seat, proof } = useLocalSearchParams<Query>();
  return <DeviceConnectScreen key={first(pair)} pair={first(pair)} seat={first(seat)} proof={first(proof)} />;
}
