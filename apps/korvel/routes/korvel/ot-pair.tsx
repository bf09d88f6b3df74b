import { OrderTakerPairingScannerScreen } from '@/apps/korvel/screens/session/connect/OrderTakerPairingScannerScreen';

export default function OrderTakerPairingRoute() {
  return <OrderTakerPairingScannerScreen />;
}
