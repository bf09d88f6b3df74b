import { Redirect } from 'expo-router';

export default function KorvelRemittanceRoute() {
  return <Redirect href="/korvel/cash?tab=remittance" />;
}
