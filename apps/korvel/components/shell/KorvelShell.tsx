import { usePathname } from 'expo-router';
import { KorvelAccessGate } from '@/apps/korvel/components/session/KorvelAccessGate';
import { EmbeddedKorvelShell } from '@/apps/korvel/components/shell/frame/EmbeddedKorvelShell';
import type { KorvelShellProps } from '@/apps/korvel/components/shell/frame/KorvelShellChrome';
import { KorvelShellChrome } from '@/apps/korvel/components/shell/frame/KorvelShellChrome';
import { useKorvelEmbedded } from '@/ui/context/embedded';

/** The frame that every business screen draws itself in. */
export function KorvelShell(props: KorvelShellProps) {
  return useKorvelEmbedded() ? (
    <EmbeddedKorvelShell fillHeight={props.fillHeight ?? false} onHeaderMore={props.onHeaderMore}>
      {props.children}
    </EmbeddedKorvelShell>
  ) : (
    <GatedShell {...props} />
  );
}

function GatedShell(props: KorvelShellProps) {
  return (
    <KorvelAccessGate pathname={usePathname()}>
      <KorvelShellChrome {...props} />
    </KorvelAccessGate>
  );
}
