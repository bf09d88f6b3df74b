import { PreparationQueueScreen } from '@/apps/korvel/screens/kitchen/PreparationQueueScreen';

export default function PreparationRoute() {
  return <PreparationQueueScreen />;
}
