import { Redirect } from 'expo-router';

// Stand-in: the dashboard's gate sends whoever has no session to the login.
export function LaunchRouter(_props: { installedVertical?: string }) {
  return <Redirect href="/korvel/dashboard" />;
}
