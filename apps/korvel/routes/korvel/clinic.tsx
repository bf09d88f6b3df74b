import { useLocalSearchParams } from 'expo-router';
import { ClinicPatientsScreen } from '@/apps/korvel/screens/clinic/patients/ClinicPatientsScreen';

export default function ClinicRoute() {
  const { patientId, add, tab } = useLocalSearchParams<{ patientId?: string; add?: string; tab?: string }>();
  return <ClinicPatientsScreen key={[patientId, add, tab].join()} />;
}
