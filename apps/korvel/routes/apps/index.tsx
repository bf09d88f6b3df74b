import { AppsScreen } from '@/apps/launcher/AppsScreen';

export default function AppsRoute() {
  return <AppsScreen />;
}
