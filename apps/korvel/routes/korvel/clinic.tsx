import { useLocalSearchParams } from 'expo-router';
import { useKorvelRole } from '@/apps/korvel/components/session/useKorvelRole';
import { ClinicPatientsScreen } from '@/apps/korvel/screens/clinic/patients/ClinicPatientsScreen';

export default function ClinicRoute() {
  const { patientId, add } = useLocalSearchParams<{ patientId?: string; add?: string }>();
  return <ClinicPatientsScreen key={[patientId, add].join()} role={useKorvelRole()} />;
}
