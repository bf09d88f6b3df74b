import { useLocalSearchParams } from 'expo-router';
import { useKorvelRole } from '@/apps/korvel/components/session/useKorvelRole';
import { LearningCenterScreen } from '@/apps/korvel/screens/learning/LearningCenterScreen';
import { firstValue } from '@/apps/korvel/services/shell/firstValue';

export { LearningCenterError as ErrorBoundary } from '@/apps/korvel/screens/learning/LearningCenterError';

export default function KorvelLearningCenterRoute() {
  const { module, tutorial, support } = useLocalSearchParams();
  return (
    <LearningCenterScreen
      role={useKorvelRole()}
      initialModuleId={firstValue(module)}
      initialTutorialId={firstValue(tutorial)}
      opensSupport={firstValue(support) === '1'}
    />
  );
}
