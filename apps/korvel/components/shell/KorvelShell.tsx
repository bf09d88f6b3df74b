import type { ReactNode } from 'react';
import { View } from 'react-native';
import type { KorvelRole } from '@/apps/korvel/offline/session/records';
import { AppText } from '@/ui/AppText';

export interface KorvelShellProps {
  role: KorvelRole;
  title: string;
  subtitle?: string;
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
  /** The screen needs the width: the persistent menu starts as a rail. */
  preferCompactSidebar?: boolean;
  children?: ReactNode;
}

export function KorvelShell({ title, children }: KorvelShellProps) {
  return (
    <View>
      <AppText variant="title">{title}</AppText>
      {children}
    </View>
  );
}
