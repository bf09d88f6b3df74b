import { BranchInstallQrScannerScreen } from '@/apps/korvel/screens/session/connect/BranchInstallQrScannerScreen';

export default function BranchQrScannerRoute() {
  return <BranchInstallQrScannerScreen />;
}
