import { useEffect, useState } from 'react';
import { getBrowserHint } from '@/apps/korvel/services/updates/installSteps';
import { type InstallOffer, webPage } from '@/platform/page/webPage';

/** The browser's offer to install the page as an app. A phone's own app never has one. */
export function useInstallPrompt() {
  const [offer, setOffer] = useState<InstallOffer | null>(null);
  const [isInstalled, setInstalled] = useState(() => webPage?.isStandalone() ?? false);
  const [installResult, setInstallResult] = useState<'accepted' | 'dismissed' | null>(null);

  useEffect(() => webPage?.onInstallOffer(setOffer), []);
  useEffect(() => webPage?.onInstalled(() => setInstalled(true)), []);

  async function triggerInstall() {
    if (!offer) return;
    const choice = await offer.prompt();
    setInstallResult(choice);
    setOffer(null);
    if (choice === 'accepted') setInstalled(true);
  }

  return {
    canInstall: offer !== null && !isInstalled,
    isInstalled,
    installResult,
    browserHint: getBrowserHint(),
    triggerInstall,
  };
}
