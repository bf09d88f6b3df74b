import { KorvelAuthActionScreen } from '@/apps/korvel/screens/session/AccountActionScreen';

export default function KorvelVerifyEmailRoute() {
  return <KorvelAuthActionScreen mode="verify" />;
}
