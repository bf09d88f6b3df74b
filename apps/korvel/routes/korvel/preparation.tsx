import { useKorvelRole } from '@/apps/korvel/components/session/useKorvelRole';
import { PreparationQueueScreen } from '@/apps/korvel/screens/kitchen/PreparationQueueScreen';

export default function PreparationRoute() {
  return <PreparationQueueScreen role={useKorvelRole()} />;
}
