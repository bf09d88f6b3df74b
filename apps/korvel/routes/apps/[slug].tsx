import { useLocalSearchParams } from 'expo-router';
import { PageNotFound } from '@/apps/korvel/components/shell/root/PageNotFound';
import { AppDetailsScreen } from '@/apps/launcher/AppDetailsScreen';
import { apps } from '@/apps/launcher/apps';

export default function AppDetailsRoute() {
  const { slug } = useLocalSearchParams<{ slug: string }>();
  const app = apps.find((one) => one.slug === slug);
  return app ? <AppDetailsScreen app={app} /> : <PageNotFound />;
}
