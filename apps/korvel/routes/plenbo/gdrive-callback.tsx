import { GoogleDriveCallbackScreen } from '@/apps/korvel/screens/files/GoogleDriveCallbackScreen';

export default function PlenboDriveCallbackRoute() {
  return <GoogleDriveCallbackScreen />;
}
