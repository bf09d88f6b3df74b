import { ClinicServicesScreen } from '@/apps/korvel/screens/clinic/services/ClinicServicesScreen';

export default function ClinicServicesRoute() {
  return <ClinicServicesScreen />;
}
