import { useLocalSearchParams } from 'expo-router';
import { LearningCenterScreen } from '@/apps/korvel/screens/learning/LearningCenterScreen';
import { firstValue } from '@/apps/korvel/services/shell/firstValue';

export { LearningCenterError as ErrorBoundary } from '@/apps/korvel/screens/learning/LearningCenterError';

export default function KorvelLearningCenterRoute() {
  const { module, tutorial, support } = useLocalSearchParams();
  return (
    <LearningCenterScreen
      initialModuleId={firstValue(module)}
      initialTutorialId={firstValue(tutorial)}
      opensSupport={firstValue(support) === '1'}
    />
  );
}
