import { PageNotAvailableYet } from '@/apps/korvel/components/shell/PageNotAvailableYet';

export default function PublicShopRoute() {
  return <PageNotAvailableYet title="This online shop" />;
}
