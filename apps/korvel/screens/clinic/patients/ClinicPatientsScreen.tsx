import { router, useLocalSearchParams } from 'expo-router';
import { use, useEffect, useState } from 'react';
import { StyleSheet, useWindowDimensions, View } from 'react-native';
import { leaveForms } from '@/apps/korvel/components/forms/unsavedChanges';
import { KorvelShell } from '@/apps/korvel/components/shell/KorvelShell';
import { useBusinessWorkspace } from '@/apps/korvel/components/workspace/BusinessWorkspaceProvider';
import { forgetCopies } from '@/apps/korvel/offline/clinic/patientFilePlace';
import type { Patient } from '@/apps/korvel/services/clinic/patients';
import { AppText } from '@/ui/AppText';
import { atoms } from '@/ui/atoms';
import { ScreenShownContext } from '@/ui/context/screenShown';
import { X } from '@/ui/icons/lineIcons';
import { KitIconButton } from '@/ui/kit/KitIconButton';
import { NotebookTabs } from '@/ui/kit/NotebookTabs';
import { PageLayer } from '@/ui/PageLayer';
import { colors, spacing } from '@/ui/tokens';
import { BillingsView, RecordsView, VisitsView } from './listViews';
import { PatientList } from './PatientList';
import { PatientPanel } from './PatientPanel';
import { usePatientTasks } from './PatientTasks';
import { PANEL_TABS, type PanelTab } from './panelTabs';

const VIEWS = [
  { key: 'patients', label: 'Patients' },
  { key: 'history', label: 'Clinic History' },
  { key: 'billings', label: 'Billings' },
  { key: 'rx', label: 'Rx' },
  { key: 'results', label: 'Results' },
  { key: 'documents', label: 'Forms & Documents' },
] as const;
type ViewKey = (typeof VIEWS)[number]['key'];

/** From here on the record stands beside the list. */
const TWO_PANES = 1100;

/** The tasks that a link can begin: a patient is chosen for them. */
const WORKFLOWS = {
  statement: {
    title: 'Generate Patient Billing Statement',
    hint: 'Choose a patient below, then set the period and payment status before previewing or sharing.',
  },
  'send-diagnosis': {
    title: 'Send Patient Diagnosis',
    hint: 'Choose a patient below. Only finalized diagnosis/results can be released.',
  },
} as const;
type Workflow = keyof typeof WORKFLOWS;

const isWorkflow = (action: string | undefined): action is Workflow =>
  action !== undefined && Object.hasOwn(WORKFLOWS, action);

/** Who is treated here, and all that is known of them. */
export function ClinicPatientsScreen() {
  const { businessId, branchId } = useBusinessWorkspace();
  const branch = { businessId, branchId };
  const { action, add, patientId, tab } = useLocalSearchParams<{
    tab?: string;
    action?: string;
    add?: string;
    patientId?: string;
  }>();
  const workflow = isWorkflow(action) ? action : undefined;
  const isShown = use(ScreenShownContext);
  const isWide = useWindowDimensions().width >= TWO_PANES;
  const [view, setView] = useState<ViewKey>('patients');
  const [open, setOpen] = useState<{ id: string; tab: PanelTab } | undefined>(
    patientId ? { id: patientId, tab: PANEL_TABS.find((each) => each === tab) ?? 'profile' } : undefined,
  );
  function show(id: string, tab: PanelTab = 'profile') {
    setOpen({ id, tab });
    if (isWide) setView('patients');
  }
  const openPatient = (id: string, tab?: PanelTab) => leaveForms(() => show(id, tab));
  const tasks = usePatientTasks(branch, ({ id }) => show(id), add === '1' ? { do: 'add' } : undefined);

  // Copies that went to another app, or came from the camera, are readable for whoever holds the phone next.
  useEffect(() => () => void forgetCopies().catch(() => undefined), []);

  const endWorkflow = () => router.setParams({ action: undefined });
  function choose(patient: Patient) {
    if (workflow === 'statement') {
      endWorkflow();
      tasks.start({ do: 'statement', patient });
    } else {
      if (workflow) endWorkflow();
      openPatient(patient.id, workflow ? 'results' : 'profile');
    }
  }

  // Under another page, nothing of anybody stands open.
  const panel =
    open && isShown ? (
      <PatientPanel
        key={open.id}
        branch={branch}
        patientId={open.id}
        tab={open.tab}
        onTab={(tab) => setOpen({ ...open, tab })}
        onTask={tasks.start}
        onClose={() => setOpen(undefined)}
      />
    ) : null;
  const isBeside = isWide && view === 'patients' && panel !== null;
  const lists = { branch, onPatient: openPatient, onTask: tasks.start };
  return (
    <KorvelShell
      subtitle="Patient directory, billing, forms, prescriptions, and clinic history"
      fillHeight
      showHeader
    >
      <NotebookTabs
        items={VIEWS}
        active={view}
        onChange={(key) => setView(VIEWS.find((each) => each.key === key)?.key ?? 'patients')}
      />
      <View style={styles.page}>
        <View style={isBeside ? styles.list : atoms.fill}>
          {workflow && view === 'patients' ? (
            <View style={styles.workflow}>
              <View style={atoms.words}>
                <AppText role="heading" style={atoms.bold}>
                  {WORKFLOWS[workflow].title}
                </AppText>
                <AppText muted>{WORKFLOWS[workflow].hint}</AppText>
              </View>
              <KitIconButton
                aria-label="Close"
                icon={<X size={18} color={colors.text} />}
                onPress={endWorkflow}
              />
            </View>
          ) : null}
          {view === 'patients' ? (
            <PatientList
              branch={branch}
              openId={isBeside ? open?.id : undefined}
              isChoosing={workflow !== undefined}
              onOpen={choose}
              onAdd={() => tasks.start({ do: 'add' })}
            />
          ) : view === 'history' ? (
            <VisitsView {...lists} />
          ) : view === 'billings' ? (
            <BillingsView {...lists} />
          ) : (
            <RecordsView key={view} view={view} {...lists} />
          )}
        </View>
        {isBeside ? <View style={styles.panel}>{panel}</View> : null}
      </View>
      {panel && !isWide ? (
        <PageLayer
          visible
          name="Patient"
          closeName="Close details"
          onClose={() => leaveForms(() => setOpen(undefined))}
        >
          {panel}
        </PageLayer>
      ) : null}
      {isShown ? tasks.element : null}
    </KorvelShell>
  );
}

const styles = StyleSheet.create({
  page: { flex: 1, minHeight: 0, flexDirection: 'row', backgroundColor: colors.surface },
  list: { width: 392 },
  panel: { flex: 1, minWidth: 0, borderLeftWidth: 1, borderLeftColor: colors.border },
  workflow: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: spacing.md,
    marginTop: spacing.md,
    padding: spacing.md,
    backgroundColor: colors.accentSoft,
  },
});
