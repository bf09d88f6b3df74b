import { Redirect, useLocalSearchParams } from 'expo-router';
import { useBusinessWorkspace } from '@/apps/korvel/components/workspace/BusinessWorkspaceProvider';
import { CateringWorkspaceScreen } from '@/apps/korvel/screens/catering/CateringWorkspaceScreen';

export default function KorvelCateringRoute() {
  const { vertical, loading } = useBusinessWorkspace();
  const { bookingId, newBooking } = useLocalSearchParams<{ bookingId?: string; newBooking?: string }>();
  // Until the business is known, it is any.
  if (loading) return null;
  if (!vertical.food) return <Redirect href="/korvel/dashboard" />;
  return (
    <CateringWorkspaceScreen
      key={[bookingId, newBooking].join()}
      bookingId={bookingId}
      opensForm={newBooking === '1'}
    />
  );
}
