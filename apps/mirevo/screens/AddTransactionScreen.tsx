import { useState } from 'react';
import { View } from 'react-native';
import { useAppTheme } from '@/apps/mirevo/AppProvider';
import { ForgetsNote } from '@/apps/mirevo/components/ForgetsNote';
import { PlannerField } from '@/apps/mirevo/components/PlannerField';
import { Columns, PlannerPage } from '@/apps/mirevo/components/PlannerPage';
import { newPlannerId } from '@/apps/mirevo/state/plannerActs';
import type { TransactionType } from '@/apps/mirevo/state/plannerRecords';
import { parseVoiceTransactionMock } from '@/apps/mirevo/state/spokenTransaction';
import { notify } from '@/platform/device/dialogs';
import { fillText } from '@/platform/values/filledText';
import { readAmount, roundMoney } from '@/platform/values/money';
import { AppText } from '@/ui/AppText';
import { atoms } from '@/ui/atoms';
import { useVisibleText } from '@/ui/language/useVisibleText';
import { Button } from '@/ui/planner/Button';
import { Card } from '@/ui/planner/Card';

const typeNames: Record<TransactionType, string> = {
  income: 'income',
  expense: 'expense',
  loan_payment: 'loan payment',
};

export function AddTransactionScreen() {
  const { accounts, categories, addTransaction } = useAppTheme();
  const say = useVisibleText();
  const [typedAmount, setTypedAmount] = useState('350');
  const [description, setDescription] = useState('Spent 350 pesos on diesel today.');
  const [error, setError] = useState<string | null>(null);
  const parsed = parseVoiceTransactionMock(description);

  function save(type: TransactionType) {
    const amount = roundMoney(typedAmount.trim() ? readAmount(typedAmount) : parsed.amount);
    // The type says which way the money goes: a minus would turn it around.
    if (!(amount > 0)) {
      setError('Write the amount like 350 or 1,250.50.');
      return;
    }
    setError(null);
    const category = categories.find(({ name }) => name === parsed.category) ?? categories[0];
    addTransaction({
      id: newPlannerId('tx'),
      type,
      amount,
      date: parsed.date,
      categoryId: category?.id ?? '',
      accountId: accounts[0]?.id ?? '',
      description,
      tags: ['manual'],
      status: 'paid',
    });
    void notify('Saved', 'Transaction added locally.');
  }

  return (
    <PlannerPage title="Add transaction">
      <Columns
        left={
          <Card>
            <AppText variant="heading">Manual entry</AppText>
            <PlannerField
              large
              label="Amount"
              placeholder="Amount"
              inputMode="decimal"
              value={typedAmount}
              onChangeText={setTypedAmount}
              error={error}
            />
            <PlannerField
              multiline
              label="Description"
              placeholder="Description or voice transcript"
              value={description}
              onChangeText={setDescription}
            />
            <View style={atoms.row}>
              <Button onPress={() => save('expense')} style={atoms.grow}>
                Expense
              </Button>
              <Button variant="secondary" onPress={() => save('income')} style={atoms.grow}>
                Income
              </Button>
            </View>
            <ForgetsNote />
          </Card>
        }
        right={
          <>
            <Card>
              <AppText variant="heading">Mock voice parser</AppText>
              <AppText muted>
                {fillText('Type: {type} · Category: {category} · Account: {account}', {
                  type: say(typeNames[parsed.type]),
                  category: say(parsed.category),
                  account: parsed.account ?? say('not mentioned'),
                })}
              </AppText>
              <Button variant="secondary" onPress={() => save(parsed.type)}>
                Save parsed transaction
              </Button>
            </Card>
            <Card>
              <AppText variant="heading">Duplicate warning</AppText>
              <AppText muted>
                Duplicate detection compares amount, date, and category before imported or generated items are
                confirmed.
              </AppText>
            </Card>
          </>
        }
      />
    </PlannerPage>
  );
}
