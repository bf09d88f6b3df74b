import Download from 'lucide-react-native/icons/download';
import Ellipsis from 'lucide-react-native/icons/ellipsis';
import Upload from 'lucide-react-native/icons/upload';
import { useState } from 'react';
import { sayFailure } from '@/apps/korvel/components/forms/sayFailure';
import { FileReviewModal } from '@/apps/korvel/components/imports/FileReviewModal';
import { useBusinessWorkspace } from '@/apps/korvel/components/workspace/BusinessWorkspaceProvider';
import type { BranchScope } from '@/apps/korvel/offline/store/storeRegistry';
import { employeeService } from '@/apps/korvel/services/employees/employeeService';
import { type FileResult, issueText } from '@/apps/korvel/services/imports/fileImport';
import { TABLE_FILE_TYPES } from '@/apps/korvel/services/imports/readTables';
import {
  PAYROLL_EMPLOYEE_HEADERS,
  payrollEmployeeExportRow,
  type ReadEmployees,
} from '@/apps/korvel/services/payroll/employeeFile';
import { employeesImport } from '@/apps/korvel/services/payroll/employeesImport';
import { readEmployeeFile } from '@/apps/korvel/services/payroll/readEmployeeFile';
import { exportRowsXlsx } from '@/apps/korvel/services/printing/tableExports';
import { UserActionError } from '@/apps/korvel/services/support/userFacingErrors';
import { notify } from '@/platform/device/dialogs';
import { pickFile } from '@/platform/storage/pickFile';
import { fillText } from '@/platform/values/filledText';
import { KitIconButton } from '@/ui/kit/KitIconButton';
import { useVisibleText } from '@/ui/language/useVisibleText';
import { ChoiceMenu } from '@/ui/lists/ChoiceMenu';
import { colors } from '@/ui/tokens';
import { useAction } from '@/ui/useAction';

const SHOWN_ISSUES = 5;

/** The whole staff as one file, with what they are paid by, and back from it. */
export function StaffFileMenu({ branch }: { branch: BranchScope }) {
  const { businessName } = useBusinessWorkspace();
  const say = useVisibleText();
  const [isOpen, setOpen] = useState(false);
  const [file, setFile] = useState<{ name: string; read: ReadEmployees }>();
  const importing = useAction<'import'>(sayFailure('Employee import failed'));
  const exporting = useAction<'export'>(sayFailure('Employee export failed'));
  const close = () => setOpen(false);

  const take = () =>
    importing.act('import', async () => {
      const picked = await pickFile(TABLE_FILE_TYPES);
      if (!picked) return;
      const read = readEmployeeFile(picked.name, picked.bytes);
      const [issue] = read.issues;
      if (read.rows.length === 0) {
        throw new UserActionError(issue ? issueText(issue, say) : 'No valid employee rows were found.');
      }
      setFile({ name: picked.name, read });
    });

  const tell = async ({ added, updated, issues }: FileResult) => {
    setFile(undefined);
    const left = issues.length - SHOWN_ISSUES;
    await notify(
      'Employee import complete',
      [
        say(fillText('{added} added · {updated} updated', { added, updated })),
        ...(issues.length > 0
          ? [
              '',
              say('Please look at these:'),
              ...issues.slice(0, SHOWN_ISSUES).map((issue) => issueText(issue, say)),
            ]
          : []),
        ...(left > 0 ? [say(fillText('and {count} more', { count: left }))] : []),
      ].join('\n'),
    );
  };

  const save = () =>
    exporting.act('export', async () => {
      const people = await employeeService.listAllEmployees(branch.businessId, branch.branchId);
      await exportRowsXlsx(
        `${businessName}-payroll-setup`,
        'Payroll Setup',
        PAYROLL_EMPLOYEE_HEADERS,
        people.map(payrollEmployeeExportRow),
      );
    });

  const ink = { size: 20, color: colors.brand };
  return (
    <>
      <KitIconButton
        aria-label="Employee file"
        aria-busy={importing.action !== null || exporting.action !== null}
        icon={<Ellipsis size={22} color={colors.brandDark} />}
        onPress={() => setOpen(true)}
      />
      <ChoiceMenu
        visible={isOpen}
        title="Employee file"
        closeName="Close"
        onClose={close}
        choices={[
          {
            key: 'import',
            label: 'Import employees',
            icon: <Upload {...ink} />,
            onPress() {
              close();
              void take();
            },
          },
          {
            key: 'export',
            label: 'Export with pay setup',
            icon: <Download {...ink} />,
            onPress() {
              close();
              void save();
            },
          },
        ]}
      />
      {file ? (
        <FileReviewModal
          title="Review before saving"
          fileName={file.name}
          open={() => employeesImport(branch, file.name, file.read)}
          onSaved={tell}
          onClose={() => setFile(undefined)}
        />
      ) : null}
    </>
  );
}
