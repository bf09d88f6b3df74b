import { usePathname } from 'expo-router';
import { type ReactNode, useState } from 'react';
import { cleanKorvelRoute } from '@/apps/korvel/services/shell/cleanKorvelRoute';
import { KorvelAccessGate } from './KorvelAccessGate';
import { useKorvelAccess } from './KorvelAccessProvider';

/**
 * Holds back a screen that asks and takes up much as soon as it is there: it starts once it is known whose it
 * is, and not with every step of the check. Once there it stays, whatever is checked again; its own frame
 * hides it meanwhile.
 */
export function WhenAdmitted({ children }: { children: ReactNode }) {
  const pathname = usePathname();
  const state = useKorvelAccess()?.state;
  const isAdmitted = state?.status === 'allowed' && state.route === cleanKorvelRoute(pathname);
  const [isOpen, setOpen] = useState(isAdmitted);
  if (isAdmitted && !isOpen) setOpen(true);
  return isOpen ? children : <KorvelAccessGate pathname={pathname}>{null}</KorvelAccessGate>;
}
