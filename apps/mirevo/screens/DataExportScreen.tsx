import { CsvExportButton } from '@/apps/mirevo/components/CsvExportButton';
import { ForgetsNote } from '@/apps/mirevo/components/ForgetsNote';
import { PlannerPage } from '@/apps/mirevo/components/PlannerPage';
import { AppText } from '@/ui/AppText';
import { Card } from '@/ui/planner/Card';

export function DataExportScreen() {
  return (
    <PlannerPage back title="Data export">
      <Card>
        <AppText variant="heading">Your transactions as a file</AppText>
        <AppText muted>
          Every spreadsheet program opens it, also after the planner has forgotten them.
        </AppText>
        <CsvExportButton />
        <ForgetsNote />
      </Card>
    </PlannerPage>
  );
}
