import { PageNotAvailableYet } from '@/apps/korvel/components/shell/PageNotAvailableYet';

export default function PlannerForgotPasswordRoute() {
  return <PageNotAvailableYet title="The planner’s password reset" />;
}
