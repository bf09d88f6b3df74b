import { AccountsScreen } from '@/apps/mirevo/screens/AccountsScreen';

export default function PlannerAccountsRoute() {
  return <AccountsScreen />;
}
