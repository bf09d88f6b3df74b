import { Redirect, useLocalSearchParams } from 'expo-router';

/** The way back from Google, at the address that links of this edition have. */
export default function PlenboDriveCallbackLinkRoute() {
  return <Redirect href={{ pathname: '/plenbo/gdrive-callback', params: useLocalSearchParams() }} />;
}
