import { Redirect } from 'expo-router';

export default function KorvelMarketplaceRoute() {
  return <Redirect href="/korvel/attendance" />;
}
