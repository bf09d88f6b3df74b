import { useLocalSearchParams } from 'expo-router';
import { useKorvelRole } from '@/apps/korvel/components/session/useKorvelRole';
import { PatientsScreen } from '@/apps/korvel/screens/clinic/patients/PatientsScreen';

export default function ClinicRoute() {
  const { patientId, add } = useLocalSearchParams<{ patientId?: string; add?: string }>();
  return <PatientsScreen key={[patientId, add].join()} role={useKorvelRole()} />;
}
