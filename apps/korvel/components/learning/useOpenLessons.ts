import { useVerifiedKorvelSession } from '@/apps/korvel/components/session/KorvelAccessProvider';
import { useRoleRights } from '@/apps/korvel/components/session/useRoleRights';
import { useBusinessWorkspace } from '@/apps/korvel/components/workspace/BusinessWorkspaceProvider';
import { type LearnTutorial, stepsIn } from '@/apps/korvel/services/learning/tutorials';
import { isRouteAllowedForPermissions } from '@/apps/korvel/services/navigation/routeRights';

export const CLOSED_LESSON = 'Not open to your role';

/** Answers of a lesson whether whoever is here may open all of its pages. The list shows everybody the same ones. */
export function useOpenLessons(): (tutorial: LearnTutorial) => boolean {
  const session = useVerifiedKorvelSession();
  const { permissions } = useRoleRights(session?.role, session);
  const { vertical } = useBusinessWorkspace();
  return (tutorial) =>
    stepsIn(tutorial, vertical, (right) => permissions.includes(right)).every(({ route }) =>
      isRouteAllowedForPermissions(route, permissions, vertical),
    );
}
