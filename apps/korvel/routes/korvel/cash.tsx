import { useLocalSearchParams } from 'expo-router';
import { CashScreen } from '@/apps/korvel/screens/cash/CashScreen';

export default function KorvelCashRoute() {
  const { tab, highlight, review } = useLocalSearchParams<{
    tab?: string;
    highlight?: string;
    review?: string;
  }>();
  return (
    <CashScreen
      key={`${tab}:${highlight}:${review}`}
      tab={tab}
      highlightId={highlight}
      opensReview={review === '1'}
    />
  );
}
