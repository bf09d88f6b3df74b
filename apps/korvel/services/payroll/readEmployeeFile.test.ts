import { buildXlsx } from '@/apps/korvel/services/printing/xlsxFile';
import { PAYROLL_EMPLOYEE_HEADERS } from './employeeFile';
import { readEmployeeFile } from './readEmployeeFile';

test('the file that was exported comes back from a spreadsheet, and what is none says so', async () => {
  const cells: Record<string, string | number> = { full_name: 'Peña & "Sons", Ana', base_rate: 712.5 };
  const rows = [PAYROLL_EMPLOYEE_HEADERS.map((header) => cells[header] ?? '')];
  const bytes = await buildXlsx('Payroll Setup', PAYROLL_EMPLOYEE_HEADERS, rows);
  expect(readEmployeeFile('staff.XLSX', bytes).rows).toMatchObject([
    { row: { fullName: 'Peña & "Sons", Ana', salaryAmount: 712.5 } },
  ]);
  expect(() => readEmployeeFile('old.xls', new Uint8Array([1, 2, 3]))).toThrow('could not be read');
});
