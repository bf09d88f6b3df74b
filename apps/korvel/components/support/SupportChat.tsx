import { lazy, Suspense } from 'react';
import { laterCode } from '@/platform/page/laterCode';

/** Every page leads to it, and few people go there: pages open sooner without it. */
const DirectSupportChat = lazy(async () => ({
  default: (await laterCode(() => import('./DirectSupportChat'))).DirectSupportChat,
}));

export function SupportChat({ isOpen, onClose }: { isOpen: boolean; onClose: () => void }) {
  return <Suspense fallback={null}>{isOpen ? <DirectSupportChat onClose={onClose} /> : null}</Suspense>;
}
