import { SendSetupScreen } from '@/apps/korvel/screens/session/SendSetupScreen';

export default function KorvelSetupImportRoute() {
  return <SendSetupScreen />;
}
