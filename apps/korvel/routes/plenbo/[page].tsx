import { Redirect, useLocalSearchParams } from 'expo-router';

/** The former address of what customers and suppliers open from a link. */
export default function PlenboPageRoute() {
  const { page, ...params } = useLocalSearchParams<{ page: string }>();
  return <Redirect href={{ pathname: `/korvel/plenbo/${page}`, params }} />;
}
