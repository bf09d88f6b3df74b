import { useLocalSearchParams } from 'expo-router';
import { useKorvelRole } from '@/apps/korvel/components/session/useKorvelRole';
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
      role={useKorvelRole()}
      tab={tab}
      highlightId={highlight}
      opensReview={review === '1'}
    />
  );
}
