import { PageNotAvailableYet } from '@/apps/korvel/components/shell/PageNotAvailableYet';

export default function OrderTakerPairingRoute() {
  return <PageNotAvailableYet title="Pairing an order taker" />;
}
