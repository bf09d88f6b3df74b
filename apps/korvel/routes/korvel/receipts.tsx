import { useKorvelRole } from '@/apps/korvel/components/session/useKorvelRole';
import { FilesReceiptsScreen } from '@/apps/korvel/screens/files/FilesReceiptsScreen';

export default function KorvelReceiptsRoute() {
  return <FilesReceiptsScreen role={useKorvelRole()} />;
}
