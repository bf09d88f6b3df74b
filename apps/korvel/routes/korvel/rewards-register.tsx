import { useLocalSearchParams } from 'expo-router';
import { JoinCardsPage } from '@/apps/korvel/screens/customers/JoinCardsPage';

export default function RewardsRegisterRoute() {
  const { portal = '' } = useLocalSearchParams<{ portal?: string }>();
  return <JoinCardsPage key={portal} portal={portal} />;
}
