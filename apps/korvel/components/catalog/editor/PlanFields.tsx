import { View } from 'react-native';
import type { MemberPlan } from '@/apps/korvel/offline/fitness/memberPlan';
import { purposeIn } from '@/apps/korvel/offline/fitness/soldPlan';
import { type PlanTexts, shownPlan } from '@/apps/korvel/services/catalog/planTexts';
import type { FormErrors } from '@/apps/korvel/services/support/userFacingErrors';
import { AppText } from '@/ui/AppText';
import { atoms } from '@/ui/atoms';
import { TextField } from '@/ui/forms/TextField';
import { KitButton } from '@/ui/kit/KitButton';
import { ChoiceField } from './ChoiceField';
import { FieldRow, RowField } from './EditorSection';
import { SegmentedChoice } from './SegmentedChoice';

const kinds = [
  { key: 'membership', label: 'Membership' },
  { key: 'class_pack', label: 'Class pack' },
  { key: 'trainer_session', label: 'Trainer sessions' },
  { key: 'none', label: 'No entry' },
] as const;

const IN_TURN = 'It starts right away, or once the member’s last one for the same is over.';
const NO_ENTRY = 'For a locker, a fee or a single class: the door does not ask for it.';

const NO_END = 'none';
const times = [
  { key: 'month', label: 'Months' },
  { key: 'week', label: 'Weeks' },
  { key: 'day', label: 'Days' },
  { key: 'quarter', label: 'Quarters' },
  { key: 'year', label: 'Years' },
  { key: NO_END, label: 'Until it is used up' },
];

interface PlanFieldsProps {
  values: PlanTexts;
  errors: FormErrors<PlanTexts>;
  name: string;
  /** What it seems to give: the first answer. */
  seeming: MemberPlan;
  /** A new one is saved as it is shown. Of one from before, somebody has to say that it is right. */
  isNew: boolean;
  onChange: (part: Partial<PlanTexts>) => void;
  disabled?: boolean;
}

/** Asks what a gym's service lets its customer do: the door and the till go by the answer. */
export function PlanFields({ values, errors, name, seeming, isNew, onChange, disabled }: PlanFieldsProps) {
  const shown = shownPlan(values, seeming);
  const { planKind, planLength, planUnit, planUses, planGoodFor } = shown;
  const change = (part: Partial<PlanTexts>) => onChange({ ...shown, ...part });
  const kind = planKind || 'none';
  return (
    <View style={atoms.gapSm}>
      <AppText variant="caption" style={atoms.semibold}>
        What the member gets
      </AppText>
      <SegmentedChoice
        name="What the member gets"
        choices={kinds}
        chosen={kind}
        onChoose={(next) => change({ planKind: next, planGoodFor: purposeIn(name, next) })}
        disabled={disabled}
        labelWidth={130}
      />
      <AppText muted variant="caption">
        {kind === 'none' ? NO_ENTRY : IN_TURN}
      </AppText>
      {kind === 'none' ? null : (
        <FieldRow>
          <RowField share={2}>
            <TextField
              label="Good for"
              placeholder={kind === 'membership' ? 'The whole gym' : 'e.g. Boxing'}
              value={planGoodFor}
              onChangeText={(text) => change({ planGoodFor: text })}
              disabled={disabled}
            />
          </RowField>
          <RowField share={2}>
            <ChoiceField
              label="Lasts"
              options={times}
              value={planUnit || NO_END}
              onChange={(time) =>
                change(
                  time === NO_END
                    ? { planUnit: '', planLength: '' }
                    : { planUnit: time, planLength: planLength || '1' },
                )
              }
              disabled={disabled}
            />
          </RowField>
          {planUnit ? (
            <RowField>
              <TextField
                label="How many"
                inputMode="numeric"
                value={planLength}
                onChangeText={(text) => change({ planLength: text })}
                error={errors.planLength}
                disabled={disabled}
              />
            </RowField>
          ) : null}
          <RowField share={2}>
            <TextField
              label="Included uses"
              placeholder={planUnit ? 'No limit' : 'e.g. 10'}
              inputMode="numeric"
              value={planUses}
              onChangeText={(text) => change({ planUses: text })}
              error={errors.planUses}
              disabled={disabled}
            />
          </RowField>
        </FieldRow>
      )}
      {values.planKind || isNew || disabled ? null : (
        <View style={atoms.lineWrap}>
          <AppText style={[atoms.fill, atoms.semibold]}>Taken from its name. Is this right?</AppText>
          <KitButton compact tone="secondary" label="Yes, it is right" onPress={() => onChange(shown)} />
        </View>
      )}
    </View>
  );
}
