import { FilesReceiptsScreen } from '@/apps/korvel/screens/files/FilesReceiptsScreen';

export default function KorvelReceiptsRoute() {
  return <FilesReceiptsScreen />;
}
