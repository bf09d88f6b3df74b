import { Redirect } from 'expo-router';

/** The law-firm edition has no screens of its own: its links open the business app. */
export default function TovaniApp() {
  return <Redirect href="/korvel" />;
}
