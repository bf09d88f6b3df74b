import { LegalScreen } from '@/apps/korvel/screens/legal/LegalScreen';

export default function PrivacyRoute() {
  return <LegalScreen type="privacy" />;
}
