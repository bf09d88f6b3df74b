/*
 * Shows the name and email of the shared profile in one card, above a family role that is fixed
 * text. The button pushes the login route, so this screen stays beneath it for the way back.
 */
import { router } from 'expo-router';
import { useAppTheme } from '@/apps/mirevo/AppProvider';
import { PlannerPage } from '@/apps/mirevo/components/PlannerPage';
import { Button } from '@/ui/planner/Button';
import { Card } from '@/ui/planner/Card';
import { ListRow } from '@/ui/planner/ListRow';

export function ProfileScreen() {
  const { fullName, email } = useAppTheme().profile;
  return (
    <PlannerPage back title="Profile">
      <Card>
        <ListRow title={fullName} subtitle={email} />
        <ListRow title="Family role" subtitle="Owner" />
      </Card>
      <Button variant="secondary" onPress={() => router.push('/auth/login')}>
        Login
      </Button>
    </PlannerPage>
  );
}
