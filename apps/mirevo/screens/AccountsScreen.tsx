import { useState } from 'react';
import { View } from 'react-native';
import { useAppTheme } from '@/apps/mirevo/AppProvider';
import { ForgetsNote } from '@/apps/mirevo/components/ForgetsNote';
import { PlannerField } from '@/apps/mirevo/components/PlannerField';
import { Columns, PlannerPage } from '@/apps/mirevo/components/PlannerPage';
import { pesos } from '@/apps/mirevo/components/pesos';
import { newPlannerId } from '@/apps/mirevo/state/plannerActs';
import type { PlannerAccount } from '@/apps/mirevo/state/plannerRecords';
import { fillText } from '@/platform/values/filledText';
import { readAmount, roundMoney } from '@/platform/values/money';
import { AppText } from '@/ui/AppText';
import { atoms } from '@/ui/atoms';
import { Plus } from '@/ui/icons/lineIcons';
import { useVisibleText } from '@/ui/language/useVisibleText';
import { Button } from '@/ui/planner/Button';
import { Card } from '@/ui/planner/Card';
import { ListRow } from '@/ui/planner/ListRow';
import { markChosen } from '@/ui/Tappable';

export function AccountsScreen() {
  const { accounts, theme } = useAppTheme();
  const say = useVisibleText();
  const [isAdding, setIsAdding] = useState(false);
  return (
    <PlannerPage title="Accounts">
      <AppText muted>
        No bank API sync in V1. Manual balance tracking is ready for cash, wallets, banks, and custom
        accounts.
      </AppText>
      <Columns
        left={
          <Card>
            {accounts.map(({ id, name, type, openingBalance, currentBalance }) => (
              <ListRow
                key={id}
                title={name}
                subtitle={fillText('{type} · opening {balance}', {
                  type: say(type),
                  balance: pesos(openingBalance),
                })}
                right={<AppText style={atoms.bold}>{pesos(currentBalance)}</AppText>}
              />
            ))}
          </Card>
        }
        right={
          <>
            {isAdding ? (
              <NewAccount onDone={() => setIsAdding(false)} />
            ) : (
              <Button variant="secondary" onPress={() => setIsAdding(true)}>
                <View style={atoms.line}>
                  <Plus size={18} color={theme.colors.text} />
                  <AppText style={atoms.bold}>Add manual account</AppText>
                </View>
              </Button>
            )}
            <Card>
              <AppText variant="heading">Import-ready</AppText>
              <AppText muted>
                CSV import, screenshot import, and copy-paste transaction import have placeholders in the
                review queue flow.
              </AppText>
            </Card>
          </>
        }
      />
    </PlannerPage>
  );
}

const types: ReadonlyArray<{ type: PlannerAccount['type']; label: string }> = [
  { type: 'cash', label: 'Cash' },
  { type: 'wallet', label: 'Wallet' },
  { type: 'bank', label: 'Bank' },
  { type: 'custom', label: 'Other' },
];

function NewAccount({ onDone }: { onDone: () => void }) {
  const { addAccount } = useAppTheme();
  const [name, setName] = useState('');
  const [balance, setBalance] = useState('');
  const [type, setType] = useState<PlannerAccount['type']>('cash');
  const [isChecked, setIsChecked] = useState(false);
  const amount = roundMoney(readAmount(balance));
  const isNamed = name.trim() !== '';

  function save() {
    setIsChecked(true);
    if (!isNamed || !Number.isFinite(amount)) return;
    const id = newPlannerId('account');
    addAccount({ id, name: name.trim(), type, openingBalance: amount, currentBalance: amount });
    onDone();
  }

  return (
    <Card>
      <AppText variant="heading">Add manual account</AppText>
      <PlannerField
        label="Account name"
        value={name}
        onChangeText={setName}
        error={isChecked && !isNamed ? 'Give the account a name.' : null}
      />
      <View style={atoms.wrap}>
        {types.map((one) => (
          <Button
            key={one.type}
            {...markChosen(one.type === type)}
            variant={one.type === type ? 'primary' : 'secondary'}
            onPress={() => setType(one.type)}
            style={atoms.grow}
          >
            {one.label}
          </Button>
        ))}
      </View>
      <PlannerField
        label="Current balance"
        value={balance}
        onChangeText={setBalance}
        placeholder="0"
        inputMode="decimal"
        error={isChecked && Number.isNaN(amount) ? 'Write the amount like 350 or 1,250.50.' : null}
      />
      <View style={atoms.row}>
        <Button variant="ghost" onPress={onDone} style={atoms.grow}>
          Cancel
        </Button>
        <Button onPress={save} style={atoms.grow}>
          Save
        </Button>
      </View>
      <ForgetsNote />
    </Card>
  );
}
