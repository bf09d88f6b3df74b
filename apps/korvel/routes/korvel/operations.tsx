import { VerticalOperationsScreen } from '@/apps/korvel/screens/operations/VerticalOperationsScreen';

export default function OperationsRoute() {
  return <VerticalOperationsScreen />;
}
