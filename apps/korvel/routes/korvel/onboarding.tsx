import { OwnerOnboardingScreen } from '@/apps/korvel/screens/workspace/OwnerOnboardingScreen';
import { getDedicatedBusinessModule } from '@/apps/korvel/services/workspace/deviceMode';

export default function KorvelOwnerOnboardingRoute() {
  return <OwnerOnboardingScreen initialVertical={getDedicatedBusinessModule()} />;
}
