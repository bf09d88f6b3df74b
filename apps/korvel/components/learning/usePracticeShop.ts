/*
 * Gives a component one function that switches the shop in use and then navigates. The shop
 * changes first, then the cached profile is dropped, then the route is replaced, and the workspace
 * and access refresh last.
 */
import { useKorvelAccess } from '@/apps/korvel/components/session/KorvelAccessProvider';
import { replaceRoute } from '@/apps/korvel/components/shell/openRoute';
import { useBusinessWorkspace } from '@/apps/korvel/components/workspace/BusinessWorkspaceProvider';

/** Moves whoever works here into a practice shop, or back to their own, and on to a page of it. */
export function usePracticeShop() {
  const { refreshWorkspace } = useBusinessWorkspace();
  const access = useKorvelAccess();

  return async function go(
    to: 'shop' | 'practice' | 'new-practice' | 'empty-practice',
    route = '/korvel/dashboard',
  ) {
    // Both services load when the function is called, not along with the component that uses the
    // hook.
    const [{ practiceShop }, { clearBusinessProfileCache }] = await Promise.all([
      import('@/apps/korvel/services/practice/practiceShop'),
      import('@/apps/korvel/services/workspace/businessProfile'),
    ]);
    // A rejection here skips every step below.
    await (to === 'shop'
      ? practiceShop.leave()
      : practiceShop.open({ isEmpty: to === 'empty-practice', isNew: to === 'new-practice' }));
    clearBusinessProfileCache();
    await replaceRoute(route);
    refreshWorkspace();
    access?.refreshAccess();
  };
}
