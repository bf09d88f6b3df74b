import type { StyleProp, ViewStyle } from 'react-native';
import type { FoodServicePaymentFlow } from '@/apps/korvel/offline/workspace/types';
import type { PosCartView } from '@/apps/korvel/services/pos/cart/posCart';
import { KitButton, type KitButtonProps } from '@/ui/kit/KitButton';
import { useAction } from '@/ui/useAction';

/** The bills of sales that are paid later, and the way there. */
export interface WaitingBills {
  /** The bills that every till of the branch sees; undefined until they are known. */
  bills?: ReadonlyArray<{ id: string }>;
  /** Absent: nobody cooks. */
  flow?: FoodServicePaymentFlow;
  /** False where the sale is still in the cart. */
  park: () => Promise<boolean>;
}

/** Guests at a table pay when they leave: what they have just asked for goes to the kitchen first. */
export const waitsForKitchen = ({ cart, orderType }: PosCartView, { flow }: WaitingBills): boolean =>
  flow === 'pay_on_bill_out' && orderType === 'dine_in' && cart.some(({ isSent }) => !isSent);

interface SendToKitchenProps extends Pick<KitButtonProps, 'tone'> {
  bills: WaitingBills;
  /** Called in place of sending: something has to be asked before. */
  onAsked?: () => void;
  onSent?: () => void;
  /** The kitchen knows all of it. */
  isKept?: boolean;
  style?: StyleProp<ViewStyle>;
}

export function SendToKitchen({ bills, onAsked, onSent, isKept, ...look }: SendToKitchenProps) {
  const { action, act } = useAction<'send'>();
  const send = () =>
    act('send', async () => {
      if (await bills.park()) onSent?.();
    });
  return (
    <KitButton
      label={isKept ? 'Keep the bill open' : 'Send to kitchen'}
      busy={action === 'send'}
      onPress={onAsked ?? send}
      {...look}
    />
  );
}
