import { useState } from 'react';
import { useCan } from '@/apps/korvel/components/session/useCan';
import { clinicRights } from '@/apps/korvel/offline/clinic/clinicRights';
import type {
  BillingStatement,
  ClinicalTemplate,
  ClinicForm,
  ClinicResult,
  PatientFile,
  Prescription,
} from '@/apps/korvel/offline/clinic/types';
import type { BranchScope } from '@/apps/korvel/offline/store/storeRegistry';
import type { Patient } from '@/apps/korvel/services/clinic/patients';
import { AssignForm } from './AssignForm';
import { DocumentForm } from './DocumentForm';
import { ExportApproval } from './ExportApproval';
import { FileDialog } from './FileDialog';
import { FormPaper } from './FormPaper';
import { PatientForm } from './PatientForm';
import { PrescriptionForm } from './PrescriptionForm';
import { PrescriptionSheet } from './PrescriptionSheet';
import { ResultDialog } from './ResultDialog';
import { ScanPages } from './ScanPages';
import { StatementDialog } from './StatementDialog';
import { TemplateForm } from './TemplateForm';

/** What somebody does with a patient: one at a time, over whatever list it began in. */
export type PatientTask =
  | { do: 'add' }
  | { do: 'template'; template?: ClinicalTemplate; next?: PatientTask }
  | ({ patient: Patient } & (
      | { do: 'edit' | 'assign' | 'scan' | 'export' }
      | { do: 'statement'; kept?: BillingStatement; from?: string }
      | { do: 'prescribe'; amends?: Prescription }
      | { do: 'sheet'; written: Prescription }
      | { do: 'write'; from?: ClinicResult | ClinicForm }
      | { do: 'result'; result: ClinicResult }
      | { do: 'form'; form: ClinicForm }
      | { do: 'file'; file: PatientFile }
    ));

interface PatientTasksProps {
  branch: BranchScope;
  task: PatientTask;
  onTask: (task: PatientTask | undefined) => void;
  onPatient: (patient: Patient) => void;
}

function TaskDialog({ branch, task, onTask, onPatient }: PatientTasksProps) {
  const close = () => onTask(undefined);
  if (task.do === 'template') {
    const goOn = () => onTask(task.next);
    return <TemplateForm branch={branch} template={task.template} onSaved={goOn} onClose={goOn} />;
  }
  if (task.do === 'add' || task.do === 'edit') {
    return (
      <PatientForm
        branch={branch}
        patient={task.do === 'edit' ? task.patient : undefined}
        onSaved={(saved) => {
          close();
          onPatient(saved);
        }}
        onClose={close}
      />
    );
  }
  const { patient } = task;
  const openTemplate = (template?: ClinicalTemplate) => onTask({ do: 'template', template, next: task });
  switch (task.do) {
    case 'assign':
      return (
        <AssignForm
          patient={patient}
          onSaved={(form) => onTask({ do: 'form', patient, form })}
          onTemplateForm={openTemplate}
          onClose={close}
        />
      );
    case 'scan':
      return <ScanPages patient={patient} onSaved={close} onClose={close} />;
    case 'statement':
      return <StatementDialog patient={patient} kept={task.kept} from={task.from} onClose={close} />;
    case 'export':
      return <ExportApproval patient={patient} onClose={close} />;
    case 'prescribe':
      return (
        <PrescriptionForm
          patient={patient}
          amends={task.amends}
          onSaved={(written) => onTask({ do: 'sheet', patient, written })}
          onClose={close}
        />
      );
    case 'sheet':
      return <PrescriptionSheet patient={patient} written={task.written} onClose={close} />;
    case 'write':
      return (
        <DocumentForm
          patient={patient}
          from={task.from}
          onSaved={(written) =>
            onTask(
              written.kind === 'result'
                ? { do: 'result', patient, result: written }
                : { do: 'form', patient, form: written },
            )
          }
          onTemplateForm={openTemplate}
          onClose={close}
        />
      );
    case 'result':
      return (
        <ResultDialog
          // What was ticked for one result is not meant for another.
          key={task.result.id}
          patient={patient}
          result={task.result}
          onWrite={(from) => onTask({ do: 'write', patient, from })}
          onShow={(result) => onTask({ do: 'result', patient, result })}
          onClose={close}
        />
      );
    case 'form':
      return (
        <FormPaper
          patient={patient}
          form={task.form}
          onWrite={() => onTask({ do: 'write', patient, from: task.form })}
          onClose={close}
        />
      );
    case 'file':
      return <FileDialog patient={patient} file={task.file} onClose={close} />;
  }
}

/** The tasks that need no medical records. */
const FOR_ALL: ReadonlyArray<PatientTask['do']> = ['add', 'edit', 'statement', 'export'];

export function usePatientTasks(
  branch: BranchScope,
  onPatient: (patient: Patient) => void,
  first?: PatientTask,
) {
  const mayRead = useCan(clinicRights.records);
  const [task, start] = useState(first);
  // Cashier View closes what was open, too.
  const isAllowed = task && (mayRead || FOR_ALL.includes(task.do));
  return {
    start,
    element: isAllowed ? (
      <TaskDialog branch={branch} task={task} onTask={start} onPatient={onPatient} />
    ) : null,
  };
}
