import { type ReactNode, useRef, useState } from 'react';
import { StyleSheet, View } from 'react-native';
import {
  isOwnerPinRequired,
  OWNER_PIN_ACTION_LABELS,
  type OwnerPinAction,
  type OwnerPinGateContext,
  recordPinOverride,
} from '@/apps/korvel/services/settings/ownerPinPolicy';
import { hasVoidPin, verifyVoidPin } from '@/apps/korvel/services/settings/voidPinService';
import { AppText } from '@/ui/AppText';
import { KitButton } from '@/ui/kit/KitButton';
import { useVisibleText } from '@/ui/language/useVisibleText';
import { ModalLayer } from '@/ui/ModalLayer';
import { colors, radii, shadows, spacing } from '@/ui/tokens';
import { LockBadge } from './LockBadge';
import { PinPad } from './PinPad';
import { usePinEntry } from './usePinEntry';

interface Request {
  action: OwnerPinAction;
  context: OwnerPinGateContext;
  answer: (isAuthorized: boolean) => void;
}

export interface OwnerPinGate {
  /** True at once where no PIN is asked for; else as the owner decides. */
  requireOwnerPin: (action: OwnerPinAction, context?: OwnerPinGateContext) => Promise<boolean>;
  /** Belongs among the content of the screen. */
  pinPromptElement: ReactNode;
}

/** Asks for the owner's PIN before whatever the owner has reserved. */
export function useOwnerPinGate(ofScreen: OwnerPinGateContext): OwnerPinGate {
  const [request, setRequest] = useState<Request | null>(null);
  const open = useRef<Request>(null);

  function close(isAuthorized: boolean) {
    open.current?.answer(isAuthorized);
    open.current = null;
    setRequest(null);
  }

  async function requireOwnerPin(action: OwnerPinAction, context: OwnerPinGateContext = {}) {
    if (!(await isOwnerPinRequired(action)) || !(await hasVoidPin())) return true;
    return new Promise<boolean>((answer) => {
      // Whoever asked before must not wait for ever.
      open.current?.answer(false);
      open.current = { action, context, answer };
      setRequest(open.current);
    });
  }

  const pinPromptElement = request ? (
    <OwnerPinPrompt
      key={request.action}
      action={request.action}
      onAuthorized={() => {
        void recordPinOverride(request.action, { ...ofScreen, ...request.context }).catch(() => undefined);
        close(true);
      }}
      onCancel={() => close(false)}
    />
  ) : null;
  return { requireOwnerPin, pinPromptElement };
}

interface OwnerPinPromptProps {
  action: OwnerPinAction;
  onAuthorized: () => void;
  onCancel: () => void;
}

function OwnerPinPrompt({ action, onAuthorized, onCancel }: OwnerPinPromptProps) {
  const say = useVisibleText();
  const entry = usePinEntry({
    verify: async (pin) => (await verifyVoidPin(pin)).authorized,
    onAuthorized,
  });
  const label = say(OWNER_PIN_ACTION_LABELS[action]);
  return (
    <ModalLayer
      visible
      onClose={onCancel}
      name={say('Owner Authorization')}
      closeName={say('Cancel')}
      style={styles.card}
    >
      <View style={styles.head}>
        <LockBadge />
        <AppText variant="title">Owner Authorization</AppText>
        <AppText translate={false} muted style={styles.centered}>
          {say('Enter the Owner PIN to authorize: {action}.').replace('{action}', label)}
        </AppText>
      </View>
      <PinPad takesFocus entry={entry} />
      <KitButton label="Cancel" tone="secondary" onPress={onCancel} />
    </ModalLayer>
  );
}

const styles = StyleSheet.create({
  card: {
    ...shadows.card,
    width: '100%',
    maxWidth: 360,
    gap: spacing.lg,
    padding: spacing.xl,
    borderRadius: radii.xl,
    backgroundColor: colors.surface,
  },
  head: { alignItems: 'center', gap: spacing.xs },
  centered: { textAlign: 'center' },
});
