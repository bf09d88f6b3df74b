import { ZandoroHomeScreen } from '@/apps/launcher/ZandoroHomeScreen';

export default function ZandoroRoute() {
  return <ZandoroHomeScreen />;
}
