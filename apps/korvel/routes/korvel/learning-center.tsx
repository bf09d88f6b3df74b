import { useKorvelRole } from '@/apps/korvel/components/session/useKorvelRole';
import { LearningCenterScreen } from '@/apps/korvel/screens/learning/LearningCenterScreen';

export default function KorvelLearningCenterRoute() {
  return <LearningCenterScreen role={useKorvelRole()} />;
}
