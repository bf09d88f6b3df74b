import { RoleSelectScreen } from '@/apps/korvel/screens/workspace/SelectRoleScreen';

export default function KorvelSelectRoleRoute() {
  return <RoleSelectScreen />;
}
