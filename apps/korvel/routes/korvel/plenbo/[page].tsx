import { Redirect, useLocalSearchParams } from 'expo-router';
import { OutsidePage } from '@/apps/korvel/components/shell/OutsidePage';

const OUTSIDE = ['accept-quotation', 'acknowledge-statement', 'view-bill'];

/** A quotation, a statement or a bill that somebody opens from its link or code; and the way back from Google. */
export default function PlenboLinkRoute() {
  const { page, ...params } = useLocalSearchParams<{ page: string }>();
  if (OUTSIDE.includes(page)) return <OutsidePage />;
  return page === 'gdrive-callback' ? (
    <Redirect href={{ pathname: '/plenbo/gdrive-callback', params }} />
  ) : (
    <Redirect href="/korvel" />
  );
}
