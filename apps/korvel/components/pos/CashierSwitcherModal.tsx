import { useState } from 'react';
import { ScrollView, StyleSheet, View } from 'react-native';
import { askWhoItIs } from '@/apps/korvel/components/employees/askWhoItIs';
import { leaveForms, useUnsavedChanges } from '@/apps/korvel/components/forms/unsavedChanges';
import { useVerifiedKorvelSession } from '@/apps/korvel/components/session/KorvelAccessProvider';
import { useCan } from '@/apps/korvel/components/session/useCan';
import { useLoaded } from '@/apps/korvel/components/sync/useLoaded';
import type { Employee } from '@/apps/korvel/offline/employees/types';
import { getAssignedPosCashier, setAssignedPosCashier } from '@/apps/korvel/offline/pos/assignedPosCashier';
import { asksForQuickPin, cashierSwitchService } from '@/apps/korvel/services/pos/cashierSwitchService';
import { useWindowRoom } from '@/platform/app/KeyboardRoom';
import { fillText } from '@/platform/values/filledText';
import { AppText } from '@/ui/AppText';
import { atoms } from '@/ui/atoms';
import { ChoiceChips } from '@/ui/forms/ChoiceChips';
import { TextField } from '@/ui/forms/TextField';
import { X } from '@/ui/icons/lineIcons';
import { KitButton } from '@/ui/kit/KitButton';
import { KitNameMark } from '@/ui/kit/KitNameMark';
import { LoadingSpinner } from '@/ui/lists/LoadingSpinner';
import { ModalLayer } from '@/ui/ModalLayer';
import { Tappable } from '@/ui/Tappable';
import { colors, fontWeight, radii, shadows, spacing } from '@/ui/tokens';
import { useAction } from '@/ui/useAction';
import { useTillHandOver } from './useTillHandOver';

export interface CashierSwitcherModalProps {
  visible: boolean;
  businessId: string;
  branchId: string;
  /** Whose name new receipts show now. */
  currentCashier: string;
  onClose: () => void;
  /** Awaited before the card closes. */
  onSwitched: (employeeId: string, fullName: string) => Promise<unknown>;
}

/** Who sells next, while whoever is signed in stays so. */
export function CashierSwitcherModal({ visible, ...props }: CashierSwitcherModalProps) {
  const { height } = useWindowRoom();
  return (
    <ModalLayer
      visible={visible}
      onClose={() => leaveForms(props.onClose)}
      name="Receipt cashier"
      closeName="Close cashier assignment"
      style={[styles.card, { maxHeight: height * 0.9 }]}
    >
      {visible ? <Switcher {...props} /> : null}
    </ModalLayer>
  );
}

/** The most names that are offered of those who are employed already: one of them, most often. */
const MOST_OFFERED = 8;

const messageOf = (error: unknown, otherwise: string) =>
  error instanceof Error && error.message ? error.message : otherwise;

function Switcher(props: Omit<CashierSwitcherModalProps, 'visible'>) {
  const { businessId, branchId, currentCashier, onSwitched } = props;
  const onClose = () => leaveForms(props.onClose);
  const session = useVerifiedKorvelSession();
  const till = useTillHandOver();
  const mayHire = useCan('payroll.create');
  const { value: listed } = useLoaded({
    of: [businessId, branchId],
    load: () => cashierSwitchService.list(businessId, branchId).catch(() => []),
  });
  const { value: others = [] } = useLoaded({
    of: [businessId, branchId],
    domains: ['employees'],
    load: () => cashierSwitchService.listOthers(businessId, branchId).catch(() => []),
  });
  const { value: assigned } = useLoaded({ of: [businessId, branchId], load: getAssignedPosCashier });
  const [added, setAdded] = useState<Employee[]>([]);
  const [selectedId, setSelectedId] = useState<string>();
  const [pin, setPin] = useState('');
  const [error, setError] = useState('');
  const [isAdding, setIsAdding] = useState(false);
  const [name, setName] = useState('');
  const [phone, setPhone] = useState('');
  const { action, act } = useAction<'add' | 'assign'>();
  const isAssigning = action === 'assign' || till.isHandingOver;
  useUnsavedChanges(name.trim() !== '' || phone !== '');

  const isAdded = ({ id }: Employee) => added.some((one) => one.id === id);
  const cashiers = [...added, ...(listed ?? []).filter((one) => !isAdded(one))];
  const selected = cashiers.find(({ id }) => id === selectedId) ?? cashiers[0];
  const needsPin = selected !== undefined && asksForQuickPin(selected);
  const showsForm = mayHire && (isAdding || cashiers.length === 0);

  function edit(set: (text: string) => void) {
    return (text: string) => {
      setError('');
      set(text);
    };
  }

  const attempt = (otherwise: string, work: () => Promise<unknown>) =>
    work().catch((failure) => setError(messageOf(failure, otherwise)));

  async function assign(cashier: Employee, typedPin: string) {
    await cashierSwitchService.prove(cashier, typedPin);
    await till.handOver(() =>
      attempt('Cashier could not be switched.', async () => {
        await cashierSwitchService.assignToPos(cashier, typedPin);
        await onSwitched(cashier.id, cashier.fullName);
        props.onClose();
      }),
    );
  }

  async function showOwnName() {
    await setAssignedPosCashier(null);
    await onSwitched(session?.userId ?? '', session?.firstName ?? '');
    props.onClose();
  }

  const addAndAssign = () =>
    act('add', async () => {
      setError('');
      await attempt('Cashier could not be added.', async () => {
        const input = { businessId, branchId, fullName: name, phone };
        const cashier = await askWhoItIs((who) => cashierSwitchService.createCashier(input, who));
        setAdded((before) => [cashier, ...before]);
        setSelectedId(cashier.id);
        setIsAdding(false);
        setName('');
        setPhone('');
        await assign(cashier, '');
      });
    });

  const assignSelected = () =>
    act('assign', async () => {
      if (!selected) return;
      setError('');
      await attempt('Cashier could not be switched.', () => assign(selected, pin));
    });

  const failure = error ? (
    <AppText role="alert" style={styles.error}>
      {error}
    </AppText>
  ) : null;
  return (
    <ScrollView contentContainerStyle={styles.body} keyboardShouldPersistTaps="handled">
      <View style={styles.head}>
        <View style={atoms.fill}>
          <AppText variant="title">Receipt cashier</AppText>
          <AppText muted>{fillText('New receipts show {name}', { name: currentCashier })}</AppText>
        </View>
        <Tappable aria-label="Close cashier assignment" onPress={onClose} style={atoms.touch}>
          <X size={20} color={colors.textMuted} />
        </Tappable>
      </View>
      {till.isOwnersView && assigned ? (
        <KitButton compact tone="secondary" label="Show my own name again" onPress={showOwnName} />
      ) : null}
      {listed === undefined ? (
        <LoadingSpinner size="sm" />
      ) : (
        <>
          <View style={styles.head}>
            <AppText style={atoms.semibold}>Cashier personnel</AppText>
            {mayHire && cashiers.length > 0 ? (
              <Tappable
                hitSlop={8}
                onPress={() => {
                  setError('');
                  setIsAdding(!isAdding);
                }}
              >
                <AppText style={styles.toggle}>{isAdding ? 'Cancel' : '+ Add cashier'}</AppText>
              </Tappable>
            ) : null}
          </View>
          {showsForm ? (
            <View style={styles.form}>
              <AppText style={atoms.semibold}>Add cashier here</AppText>
              <AppText muted variant="caption">
                {till.hidesOwnScreens
                  ? 'Saved instantly as a Cashier, added to Payroll, and used on new receipts.'
                  : 'Saved instantly as a Cashier, added to Payroll, and used on new receipts. Your Owner View stays open.'}
              </AppText>
              {others.length > 0 ? (
                <ChoiceChips
                  translate={false}
                  options={others.slice(0, MOST_OFFERED).map(({ fullName }) => fullName)}
                  chosen={name}
                  onChoose={edit(setName)}
                />
              ) : null}
              <TextField
                aria-label="New cashier full name"
                placeholder="Full name"
                autoCapitalize="words"
                value={name}
                onChangeText={edit(setName)}
              />
              <TextField
                aria-label="New cashier phone optional"
                placeholder="Phone (optional)"
                inputMode="tel"
                value={phone}
                onChangeText={setPhone}
              />
              {till.choice}
              {failure}
              <KitButton
                label={
                  action === 'add'
                    ? 'Adding locally...'
                    : till.hidesOwnScreens
                      ? 'Add & hand over the till'
                      : 'Add & use on receipts'
                }
                busy={action === 'add'}
                disabled={!name.trim()}
                onPress={addAndAssign}
              />
            </View>
          ) : cashiers.length === 0 ? (
            <AppText muted>No cashiers in this branch yet. Ask the owner to add one.</AppText>
          ) : (
            <>
              <View role="radiogroup" style={atoms.gapSm}>
                {cashiers.map((cashier) => (
                  <CashierRow
                    key={cashier.id}
                    cashier={cashier}
                    isSelected={cashier === selected}
                    onPress={() => {
                      setSelectedId(cashier.id);
                      setPin('');
                      setError('');
                    }}
                  />
                ))}
              </View>
              {needsPin ? (
                <TextField
                  aria-label="Cashier quick PIN"
                  placeholder={fillText("{name}'s quick PIN", { name: selected.fullName })}
                  secureTextEntry
                  inputMode="numeric"
                  maxLength={6}
                  value={pin}
                  onChangeText={edit((text) => setPin(text.replace(/\D/g, '')))}
                />
              ) : (
                <AppText muted variant="caption">
                  No PIN is required for this cashier. Turn on Quick PIN in Roles only when you want to
                  protect switching.
                </AppText>
              )}
              {till.choice}
              {failure}
              <KitButton
                label={
                  isAssigning
                    ? 'Assigning...'
                    : till.hidesOwnScreens
                      ? 'Hand over the till'
                      : 'Use on new receipts'
                }
                busy={isAssigning}
                disabled={needsPin && pin.length < 4}
                onPress={assignSelected}
              />
            </>
          )}
        </>
      )}
      {till.prompt}
    </ScrollView>
  );
}

interface CashierRowProps {
  cashier: Employee;
  isSelected: boolean;
  onPress: () => void;
}

function CashierRow({ cashier, isSelected, onPress }: CashierRowProps) {
  return (
    <Tappable
      role="radio"
      aria-checked={isSelected}
      onPress={onPress}
      style={[styles.row, isSelected && atoms.chosen]}
    >
      <KitNameMark name={cashier.fullName} />
      <View style={atoms.fill}>
        <AppText translate={false} numberOfLines={1} style={atoms.semibold}>
          {cashier.fullName}
        </AppText>
        <AppText muted variant="caption">
          {cashier.position || 'Cashier'}
        </AppText>
      </View>
      <View style={[styles.radio, isSelected && styles.radioOn]} />
    </Tappable>
  );
}

const styles = StyleSheet.create({
  card: {
    ...shadows.card,
    width: '100%',
    maxWidth: 480,
    overflow: 'hidden',
    borderRadius: radii.xl,
    backgroundColor: colors.surface,
  },
  body: { gap: spacing.md, padding: spacing.lg },
  head: { flexDirection: 'row', alignItems: 'center', justifyContent: 'space-between', gap: spacing.md },
  toggle: { color: colors.brand, fontWeight: fontWeight.semibold },
  form: {
    gap: spacing.sm,
    padding: spacing.md,
    borderRadius: radii.md,
    backgroundColor: colors.accentSofter,
  },
  error: { color: colors.danger, fontWeight: fontWeight.medium },
  row: {
    minHeight: 56,
    flexDirection: 'row',
    alignItems: 'center',
    gap: spacing.md,
    paddingHorizontal: spacing.md,
    borderRadius: radii.md,
    borderWidth: 1,
    borderColor: colors.border,
  },
  radio: { width: 20, height: 20, borderRadius: 10, borderWidth: 2, borderColor: colors.borderStrong },
  radioOn: { borderWidth: 6, borderColor: colors.brand },
});
