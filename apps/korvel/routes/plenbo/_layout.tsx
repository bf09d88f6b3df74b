import { Stack } from 'expo-router';
import { KorvelAccessProvider } from '@/apps/korvel/components/session/KorvelAccessProvider';
import { BusinessWorkspaceProvider } from '@/apps/korvel/components/workspace/BusinessWorkspaceProvider';
import { NoWalkthrough } from '@/ui/context/guidedWalkthrough';

const screenOptions = { headerShown: false, contentStyle: { backgroundColor: 'transparent' } };

/** Pages that customers and suppliers of an agri-vet business open from a link. */
export default function PlenboLayout() {
  return (
    <KorvelAccessProvider>
      <BusinessWorkspaceProvider>
        <NoWalkthrough>
          <Stack screenOptions={screenOptions} />
        </NoWalkthrough>
      </BusinessWorkspaceProvider>
    </KorvelAccessProvider>
  );
}
