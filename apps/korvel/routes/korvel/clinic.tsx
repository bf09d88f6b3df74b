import { useLocalSearchParams } from 'expo-router';
import { ClinicPatientsScreen } from '@/apps/korvel/screens/clinic/patients/ClinicPatientsScreen';

export default function ClinicRoute() {
  const { patientId, add } = useLocalSearchParams<{ patientId?: string; add?: string }>();
  return <ClinicPatientsScreen key={[patientId, add].join()} />;
}
