import { useBusinessWorkspace } from '@/apps/korvel/components/workspace/BusinessWorkspaceProvider';
import { pageName } from '@/apps/korvel/services/navigation/pageNames';
import { useVisibleText } from '@/ui/language/useVisibleText';

/** Names a page within a sentence that sends people there: each trade has names of its own, which the menu shows. */
export function usePageName(): (route: string) => string {
  const { vertical } = useBusinessWorkspace();
  const say = useVisibleText();
  return (route) => say(pageName(route, vertical));
}
