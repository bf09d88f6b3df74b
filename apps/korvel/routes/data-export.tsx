import { DataExportScreen } from '@/apps/mirevo/screens/DataExportScreen';

export default function DataExportRoute() {
  return <DataExportScreen />;
}
