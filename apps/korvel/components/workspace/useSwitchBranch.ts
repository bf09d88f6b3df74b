/*
 * Moves the user to another branch of the same business. The switch is handed to leaveForms, so
 * that open forms come first, and then runs as one action: the choice is committed, the cached
 * profile dropped, the page replaced, and only then are workspace and access read again.
 */
import { sayFailure } from '@/apps/korvel/components/forms/sayFailure';
import { leaveForms } from '@/apps/korvel/components/forms/unsavedChanges';
import { useKorvelAccess } from '@/apps/korvel/components/session/KorvelAccessProvider';
import { replaceRoute } from '@/apps/korvel/components/shell/openRoute';
import type { BranchRecord } from '@/apps/korvel/offline/workspace/types';
import { commitSelectedBusinessBranch } from '@/apps/korvel/services/session/workplace';
import { clearBusinessProfileCache } from '@/apps/korvel/services/workspace/businessProfile';
import { useAction } from '@/ui/useAction';
import { useBusinessWorkspace } from './BusinessWorkspaceProvider';

/** Takes whoever is here to another branch, and to a page of it. */
export function useSwitchBranch() {
  const { businessId, refreshWorkspace } = useBusinessWorkspace();
  const access = useKorvelAccess();
  const { action, act } = useAction<'switch'>(
    sayFailure('This branch could not be opened. Your current branch and local data were preserved.'),
  );
  const switchTo = ({ id, branchName, businessVertical }: BranchRecord, route = '/korvel/dashboard') =>
    leaveForms(
      () =>
        void act('switch', async () => {
          const session = access?.session;
          // Comes first and is awaited: if it fails, none of the steps below run, and the cache,
          // page and workspace stay as they were.
          await commitSelectedBusinessBranch(
            {
              businessId,
              branchId: id,
              branchName,
              role: session?.role ?? 'owner',
              businessVertical,
            },
            session,
          );
          clearBusinessProfileCache();
          await replaceRoute(route);
          // Reads the workspace from memory at once, so the new choice has to be committed by now.
          refreshWorkspace();
          access?.refreshAccess();
        }),
    );
  return { isSwitching: action !== null, switchTo };
}
