/*
 * Takes the code of a stored-value payment and checks on request what it is worth. A check ends in
 * one of three ways: a worth below the amount due is reported to the parent, a sufficient one
 * becomes a hint under the field, and a failure becomes an error there. The code itself belongs to
 * the parent, so each answer is stored with the code it was given for.
 */
import { useState } from 'react';
import { StyleSheet, View } from 'react-native';
import type { PaymentMethodKey } from '@/apps/korvel/offline/pos/types';
import type { BranchScope } from '@/apps/korvel/offline/store/storeRegistry';
import { storedValueService } from '@/apps/korvel/services/pos/payments/storedValue';
import { classifyUserFacingError } from '@/apps/korvel/services/support/userFacingErrors';
import { fillText } from '@/platform/values/filledText';
import { formatPeso } from '@/platform/values/money';
import { atoms } from '@/ui/atoms';
import { TextField } from '@/ui/forms/TextField';
import { KitButton } from '@/ui/kit/KitButton';
import { spacing } from '@/ui/tokens';
import { useAction } from '@/ui/useAction';

interface CodeTenderProps {
  scope: BranchScope;
  method: PaymentMethodKey;
  due: number;
  code: string;
  onCode: (code: string) => void;
  /** Called when the code pays only this much of what is due. */
  onPart: (worth: number) => void;
}

/** The code of a gift card or of store credit, and what it is worth. */
export function CodeTender({ scope, method, due, code, onCode, onPart }: CodeTenderProps) {
  // Holds a hint or an error, never both.
  const [answer, setAnswer] = useState<{ code: string; hint?: string; error?: string }>();
  const { action, act } = useAction<'check'>();
  // An answer counts only for the code it belongs to. Editing the code hides the message without
  // any clearing, and an answer that arrives after further typing stays hidden too.
  const told = answer?.code === code ? answer : undefined;
  const check = () =>
    act('check', async () => {
      try {
        const worth = await storedValueService.check(scope, method, code);
        // With 500 due, a worth of 300 goes to onPart and sets no hint, while 500 or 800 covers
        // the sale and is answered with the hint. The amount named there is the full worth, not
        // the part that this sale uses.
        if (worth < due) onPart(worth);
        else {
          const hint = fillText('Pays up to {amount}. No change is given.', { amount: formatPeso(worth) });
          setAnswer({ code, hint });
        }
      } catch (error) {
        // The thrown error is turned into a message for the reader and is not passed on, so it
        // appears under the field.
        setAnswer({ code, error: classifyUserFacingError(error).message });
      }
    });
  // The Enter key and the button run the same check. A code of nothing but spaces keeps the button
  // disabled.
  return (
    <View style={styles.row}>
      <View style={atoms.fill}>
        <TextField
          label="Code"
          required
          value={code}
          onChangeText={onCode}
          onSubmitEditing={check}
          autoCapitalize="characters"
          autoCorrect={false}
          maxLength={64}
          hint={told?.hint}
          error={told?.error}
        />
      </View>
      <KitButton
        label="Look up"
        tone="secondary"
        busy={action !== null}
        disabled={!code.trim()}
        onPress={check}
        style={styles.check}
      />
    </View>
  );
}

const styles = StyleSheet.create({
  row: { flexDirection: 'row', alignItems: 'flex-start', gap: spacing.sm },
  // Beside the field, under its label.
  check: { marginTop: 21 },
});
