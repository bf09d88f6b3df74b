import { useLocalSearchParams } from 'expo-router';
import { ClinicAppointmentsScreen } from '@/apps/korvel/screens/clinic/appointments/ClinicAppointmentsScreen';

export default function ClinicAppointmentsRoute() {
  const { tab, period } = useLocalSearchParams<{ tab?: string; period?: string }>();
  return <ClinicAppointmentsScreen key={[tab, period].join()} />;
}
