import { UserFacingErrorCard } from '@/apps/korvel/components/shell/UserFacingErrorCard';
import type { UserFacingError } from '@/apps/korvel/services/support/userFacingErrors';
import { KitButton } from '@/ui/kit/KitButton';
import { SignInPage } from './SignInPage';

const unreadable: UserFacingError = {
  // A report would have to be stored on this device first.
  kind: 'USER_ACTION_NEEDED',
  title: "Korvel can't open what is saved on this device.",
  message:
    "This doesn't mean that your business is gone. Please don't set it up again, and don't delete the app or its data.",
  recommendedAction:
    'Free up some space, then tap Retry. If it still happens, restart the device. In a browser, private browsing can also be the cause.',
};

interface UnreadableDeviceProps {
  onRetry: () => void;
  /** Leads to the login, only where one could be saved. */
  onLogIn?: () => void;
}

/** Stands in place of pages that would greet an owner as a stranger. */
export function UnreadableDevice({ onRetry, onLogIn }: UnreadableDeviceProps) {
  return (
    <SignInPage maxWidth={480}>
      <UserFacingErrorCard {...unreadable} onRetry={onRetry} />
      {onLogIn ? <KitButton label="Log in" tone="quiet" onPress={onLogIn} /> : null}
    </SignInPage>
  );
}
