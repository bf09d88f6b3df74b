import type { KorvelSession } from '@/apps/korvel/offline/session/records';

export interface OwnerPhoneConnectModalProps {
  visible: boolean;
  session: KorvelSession;
  onClose: () => void;
  onStatusChange?: (status: string | undefined) => void;
  purpose?: 'monitor';
}

// Stand-in: connects the owner's phone through a QR code; nothing asks for it yet.
export function OwnerPhoneConnectModal(_props: OwnerPhoneConnectModalProps) {
  return null;
}
