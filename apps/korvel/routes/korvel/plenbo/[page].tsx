import { Redirect, useLocalSearchParams } from 'expo-router';

/** Links that agri-vet businesses send to their customers name the page below the business app. */
export default function PlenboLinkRoute() {
  const { page, ...params } = useLocalSearchParams<{ page: string }>();
  return <Redirect href={{ pathname: `/plenbo/${page}`, params }} />;
}
