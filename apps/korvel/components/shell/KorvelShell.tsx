import { usePathname } from 'expo-router';
import type { ReactNode } from 'react';
import { KorvelAccessGate } from '@/apps/korvel/components/session/KorvelAccessGate';
import { EmbeddedKorvelShell } from '@/apps/korvel/components/shell/frame/EmbeddedKorvelShell';
import { KorvelShellChrome } from '@/apps/korvel/components/shell/frame/KorvelShellChrome';
import type { KorvelRole } from '@/apps/korvel/offline/session/records';
import { useKorvelEmbedded } from '@/ui/context/embedded';

export interface KorvelShellProps {
  role: KorvelRole;
  /** In place of the page's name. */
  title?: string;
  subtitle?: string;
  /** Whose figures the page shows, where that isn't the branch of this device. Null: of the whole business. */
  branchName?: string | null;
  /** The content fills the space below the header and scrolls itself. */
  fillHeight?: boolean;
  /** Shown unless false; on a filling screen only when true. */
  showHeader?: boolean;
  /** A filling screen without header then draws its own way back. */
  hideFillBack?: boolean;
  /** Shows the Learn button for this module. */
  learnModuleId?: string;
  /** First among the header's badges. */
  headerExtra?: ReactNode;
  /** The screen's own actions, offered in the header at every width. */
  onHeaderMore?: () => void;
  /** The screen needs the width: the menu beside it starts as a rail. */
  preferCompactSidebar?: boolean;
  children?: ReactNode;
}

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
