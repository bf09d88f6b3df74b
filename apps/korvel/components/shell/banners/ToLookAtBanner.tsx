import { useCan } from '@/apps/korvel/components/session/useCan';
import { pushRoute } from '@/apps/korvel/components/shell/openRoute';
import { useScreenPath } from '@/apps/korvel/components/shell/useScreenPath';
import { useLoaded } from '@/apps/korvel/components/sync/useLoaded';
import { useBusinessWorkspace } from '@/apps/korvel/components/workspace/BusinessWorkspaceProvider';
import { readUndecided } from '@/apps/korvel/offline/cash/toLookAtRecords';
import { fillText } from '@/platform/values/filledText';
import { KitButton } from '@/ui/kit/KitButton';
import { BannerStrip } from './BannerStrip';

/** On Home, and only when there is something: an honest day has none. */
export function ToLookAtBanner() {
  const { businessId, branchId } = useBusinessWorkspace();
  const isHome = useScreenPath() === '/korvel/dashboard';
  const mayDecide = useCan('remittance.approve');
  const { value } = useLoaded({
    of: isHome && mayDecide && businessId ? { businessId, branchId } : undefined,
    domains: ['to_look_at'],
    load: () => readUndecided({ businessId, branchId }),
  });
  const { count = 0, onlyFor } = value ?? {};
  if (count === 0) return null;
  return (
    <BannerStrip
      title={count === 1 ? 'One thing to look at' : fillText('{count} things to look at', { count })}
      detail={onlyFor ?? 'Done at a till without your PIN.'}
    >
      <KitButton compact label="Look" onPress={() => pushRoute('/korvel/to-look-at')} />
    </BannerStrip>
  );
}
