import { useState } from 'react';
import { View } from 'react-native';
import {
  CERTIFICATE_STEPS,
  labelOf,
  PARTING_STEPS,
  STAGES,
} from '@/apps/korvel/components/employees/staffTexts';
import { FormDialog } from '@/apps/korvel/components/forms/FormDialog';
import { useForm } from '@/apps/korvel/components/forms/useForm';
import { type EmployeePatch, isSeparated } from '@/apps/korvel/offline/employees/employeeRules';
import type { Employee } from '@/apps/korvel/offline/employees/types';
import { employeeService } from '@/apps/korvel/services/employees/employeeService';
import { dayText } from '@/platform/values/businessDate';
import { AppText } from '@/ui/AppText';
import { atoms } from '@/ui/atoms';
import { AdaptiveOptionSelector } from '@/ui/forms/AdaptiveOptionSelector';
import { DateInput } from '@/ui/forms/DateInput';
import { TextField } from '@/ui/forms/TextField';
import { KitButton } from '@/ui/kit/KitButton';
import { useVisibleText } from '@/ui/language/useVisibleText';
import { FactList } from '@/ui/lists/FactList';

/** How far somebody is on their way through this business: on probation, regular, or leaving with all that is due to them. */
export function EmploymentRecord({ employee, mayEdit }: { employee: Employee; mayEdit: boolean }) {
  const [isOpen, setOpen] = useState(false);
  const say = useVisibleText();
  const named = (label: string | undefined) => label && say(label);
  const hasLeft = isSeparated(employee);
  const { probationEndsAt, regularizedAt, contractEndsAt, separationDate, separationReason } = employee;
  const { backOn } = employee.timesAway?.at(-1) ?? {};
  const { lifecycleStage, clearanceStatus, finalPayStatus, coeStatus } = employee;
  const facts = [
    ['Standing', named(labelOf(STAGES, lifecycleStage))],
    ['Probation ends', lifecycleStage === 'probationary' && probationEndsAt && dayText(probationEndsAt)],
    ['Regular since', regularizedAt && dayText(regularizedAt)],
    ['Contract ends', contractEndsAt && dayText(contractEndsAt)],
    ['Came back on', !hasLeft && backOn && dayText(backOn)],
    ['Left on', hasLeft && separationDate && dayText(separationDate)],
    ['Why they left', hasLeft && separationReason],
    ['Clearance', hasLeft && named(labelOf(PARTING_STEPS, clearanceStatus ?? 'not_started'))],
    ['Final pay', hasLeft && named(labelOf(PARTING_STEPS, finalPayStatus ?? 'not_started'))],
    [
      'Certificate of employment',
      (hasLeft || (coeStatus ?? 'not_requested') !== 'not_requested') &&
        named(labelOf(CERTIFICATE_STEPS, coeStatus ?? 'not_requested')),
    ],
  ] as const;
  return (
    <View style={atoms.gapSm}>
      <AppText variant="heading">Employment record</AppText>
      <FactList facts={facts} />
      {mayEdit ? (
        <KitButton
          compact
          tone="secondary"
          label="Change"
          accessibilityLabel="Change the employment record"
          onPress={() => setOpen(true)}
        />
      ) : null}
      {isOpen ? <RecordForm employee={employee} onClose={() => setOpen(false)} /> : null}
    </View>
  );
}

function RecordForm({ employee, onClose }: { employee: Employee; onClose: () => void }) {
  const hasLeft = isSeparated(employee);
  const { timesAway = [] } = employee;
  const lastAway = timesAway.at(-1);
  const form = useForm({
    start: {
      backOn: lastAway?.backOn ?? '',
      lifecycleStage: employee.lifecycleStage ?? 'regular',
      probationEndsAt: employee.probationEndsAt ?? '',
      regularizedAt: employee.regularizedAt ?? '',
      contractEndsAt: employee.contractEndsAt ?? '',
      separationDate: employee.separationDate ?? '',
      separationReason: employee.separationReason ?? '',
      clearanceStatus: employee.clearanceStatus ?? 'not_started',
      finalPayStatus: employee.finalPayStatus ?? 'not_started',
      coeStatus: employee.coeStatus ?? 'not_requested',
    },
    save: (_, { backOn, ...changed }) => {
      const entered = Object.entries(changed).map(([name, value]) => [name, value.trim() || undefined]);
      return employeeService.updateEmployee(employee.id, {
        ...(Object.fromEntries(entered) as EmployeePatch),
        ...(lastAway && backOn && { timesAway: [...timesAway.slice(0, -1), { ...lastAway, backOn }] }),
      });
    },
    onSaved: onClose,
    failedTitle: 'Employee was not saved',
  });
  const { lifecycleStage } = form.values;
  return (
    <FormDialog
      form={form}
      title="Employment record"
      subtitle={employee.fullName}
      asTyped="subtitle"
      saveLabel="Save"
      onClose={onClose}
    >
      {hasLeft ? (
        <>
          <DateInput label="Left on" allowClear={false} {...form.choice('separationDate')} />
          <TextField label="Why they left" {...form.text('separationReason')} />
          <AdaptiveOptionSelector
            label="Clearance"
            options={PARTING_STEPS}
            {...form.selection('clearanceStatus')}
          />
          <AdaptiveOptionSelector
            label="Final pay"
            options={PARTING_STEPS}
            {...form.selection('finalPayStatus')}
          />
        </>
      ) : (
        <>
          <AdaptiveOptionSelector
            label="Standing"
            // Leaving is a status of its own, which takes away their access too.
            options={STAGES.filter(({ key }) => key !== 'separated')}
            {...form.selection('lifecycleStage')}
          />
          {lastAway ? <DateInput label="Came back on" allowClear={false} {...form.choice('backOn')} /> : null}
          {lifecycleStage === 'probationary' ? (
            <DateInput label="Probation ends" allowClear {...form.choice('probationEndsAt')} />
          ) : null}
          {lifecycleStage === 'regular' ? (
            <DateInput label="Regular since" allowClear {...form.choice('regularizedAt')} />
          ) : null}
          {lifecycleStage === 'contract' || lifecycleStage === 'seasonal' ? (
            <DateInput label="Contract ends" allowClear {...form.choice('contractEndsAt')} />
          ) : null}
        </>
      )}
      <AdaptiveOptionSelector
        label="Certificate of employment"
        options={CERTIFICATE_STEPS}
        {...form.selection('coeStatus')}
      />
    </FormDialog>
  );
}
