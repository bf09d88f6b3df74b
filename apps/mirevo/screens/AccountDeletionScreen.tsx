import { PlannerPage } from '@/apps/mirevo/components/PlannerPage';
import { buildSettings } from '@/platform/cloud/buildSettings';
import { notify } from '@/platform/device/dialogs';
import { openLink } from '@/platform/page/links';
import { fillText } from '@/platform/values/filledText';
import { AppText } from '@/ui/AppText';
import { Button } from '@/ui/planner/Button';
import { Card } from '@/ui/planner/Card';

const { supportEmail } = buildSettings;

async function request() {
  const subject = encodeURIComponent('Delete my account');
  if (await openLink(`mailto:${supportEmail}?subject=${subject}`)) return;
  await notify('No mail program opened', fillText('Write to {address}.', { address: supportEmail }));
}

export function AccountDeletionScreen() {
  return (
    <PlannerPage back title="Account deletion">
      <Card>
        <AppText variant="heading">Delete your login</AppText>
        <AppText muted>
          The planner sends nothing you enter to a server. If you created a login, ask us to delete it: write
          from its email address, so that nobody else can.
        </AppText>
        <AppText selectable translate={false}>
          {supportEmail}
        </AppText>
        <Button variant="secondary" onPress={() => void request()}>
          Request deletion
        </Button>
      </Card>
    </PlannerPage>
  );
}
