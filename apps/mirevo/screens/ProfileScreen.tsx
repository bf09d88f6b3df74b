import { useAppTheme } from '@/apps/mirevo/AppProvider';
import { PlannerPage } from '@/apps/mirevo/components/PlannerPage';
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
    </PlannerPage>
  );
}
