import { useEffect } from 'react';
import { useContactLost } from '@/apps/korvel/components/sync/useContactLost';
import { useLoaded } from '@/apps/korvel/components/sync/useLoaded';
import { isLinkPublished } from '@/apps/korvel/services/customers/publishedLinks';
import { AppText } from '@/ui/AppText';
import { atoms } from '@/ui/atoms';

const LOOK_AGAIN_MS = 5000;

export interface LinkNotThereProps {
  businessId: string;
  linkId: string;
}

/** Warns whoever shows a code that was made without a network: until it is in the cloud, its page says that it has expired. */
export function LinkNotThere({ businessId, linkId: id }: LinkNotThereProps) {
  const { value: isThere, again } = useLoaded({
    of: { businessId, id },
    by: useContactLost(),
    load: () => isLinkPublished({ businessId, id }),
  });
  useEffect(() => {
    if (isThere !== false) return undefined;
    const timer = setInterval(again, LOOK_AGAIN_MS);
    return () => clearInterval(timer);
  }, [isThere, again]);
  if (isThere !== false) return null;
  return (
    <AppText aria-live="polite" style={atoms.danger}>
      This link does not work yet. Connect this device to the internet, and log in if it asks you to.
    </AppText>
  );
}
