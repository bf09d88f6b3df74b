import { ProvisioningScreen } from '@/apps/korvel/screens/workspace/ProvisioningScreen';

export default function KorvelProvisioningRoute() {
  return <ProvisioningScreen />;
}
