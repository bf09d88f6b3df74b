import { PageNotAvailableYet } from '@/apps/korvel/components/shell/PageNotAvailableYet';

export default function RewardsRegisterRoute() {
  return <PageNotAvailableYet title="Rewards registration" />;
}
