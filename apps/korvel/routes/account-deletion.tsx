import { AccountDeletionScreen } from '@/apps/mirevo/screens/AccountDeletionScreen';

export default function AccountDeletionRoute() {
  return <AccountDeletionScreen />;
}
