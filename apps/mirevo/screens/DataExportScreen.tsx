import { ExportButtons } from '@/apps/mirevo/components/ExportButtons';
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
          Keep them before the planner forgets them: CSV for a spreadsheet, PDF to read and print.
        </AppText>
        <ExportButtons />
        <ForgetsNote />
      </Card>
    </PlannerPage>
  );
}
