import { LegalScreen } from '@/apps/korvel/screens/legal/LegalScreen';

export default function TermsRoute() {
  return <LegalScreen type="terms" />;
}
