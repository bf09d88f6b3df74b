import { KorvelAuthActionScreen } from '@/apps/korvel/screens/session/AccountActionScreen';

export default function KorvelResetPasswordRoute() {
  return <KorvelAuthActionScreen mode="reset" />;
}
