import { useKorvelRole } from '@/apps/korvel/components/session/useKorvelRole';
import { VerticalOperationsScreen } from '@/apps/korvel/screens/operations/VerticalOperationsScreen';

export default function OperationsRoute() {
  return <VerticalOperationsScreen role={useKorvelRole()} />;
}
