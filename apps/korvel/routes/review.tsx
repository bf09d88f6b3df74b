import { ReviewTransactionsScreen } from '@/apps/mirevo/screens/ReviewTransactionsScreen';

export default function PlannerReviewRoute() {
  return <ReviewTransactionsScreen />;
}
