import { isWorking } from '@/apps/korvel/offline/employees/employeeRules';
import type { Employee } from '@/apps/korvel/offline/employees/types';
import { isPin } from '@/apps/korvel/services/pins/quickPin';
import { requireRight } from '@/apps/korvel/services/session/rights/requireRight';
import { UserActionError, WrongFields } from '@/apps/korvel/services/support/userFacingErrors';
import { KORVEL_WEB_APP_URL } from '@/apps/korvel/services/updates/addresses';
import { openCloud } from '@/platform/cloud/openCloud';
import { newUuid } from '@/platform/values/newUuid';
import { employeeDigitalIdQrValue, tokenFromEmployeeDigitalIdScan } from './employeeDigitalId';
import { employeeService } from './employeeService';

export interface PublicEmployeeCard {
  business_name: string;
  branch_name: string;
  employee_name: string;
  employee_number: string | null;
  position_label: string | null;
  photo_url: string | null;
  pin_configured: boolean;
}

/** An employee's own page, as they see it behind their PIN. */
export interface EmployeePortalView {
  identity: { full_name: string; phone?: string; email?: string; address?: string };
  attendance: Array<{ date: string; status: string; time_in: string | null; time_out: string | null }>;
  /** The pays that they got, the newest first. */
  payslips: Array<{
    id: string;
    from: string;
    to: string;
    earnings: number;
    deductions: number;
    net: number;
    lines: Array<{ label: string; date: string | null; amount: number; is_deduction: boolean }>;
  }>;
  /** The rest that they still owe of loans. */
  loan_balance: number;
  leave_types: Array<{ id: string; name: string; paid: boolean; allowance_days: number }>;
  leave_requests: Array<{
    id: string;
    leave_type_name: string | null;
    from_date: string;
    to_date: string;
    days: number;
    status: string;
  }>;
}

const WRONG_PINS: Readonly<Record<string, string>> = {
  employee_pin_invalid: 'That employee PIN is not correct.',
  employee_pin_temporarily_locked: 'Too many attempts. Try again in 15 minutes or ask HR to reset the PIN.',
  employee_pin_locked_today:
    'Too many wrong PINs came in today. Use the phone that you used before, or ask HR for a new PIN.',
};

const REFUSALS: Readonly<Record<string, string>> = {
  employee_pass_unavailable: 'This employee ID is unavailable. Ask the owner to regenerate it.',
};

async function call<Answer>(procedure: string, parameters: object): Promise<Answer> {
  const cloud = await openCloud();
  if (!cloud) throw new UserActionError('Enter the 4–6 digit employee PIN.');
  const { data, error } = await cloud.rpc(procedure, parameters);
  if (error) throw error;
  const code = (data as { code?: string } | null)?.code;
  if (!code) return data as Answer;
  const wrongPin = WRONG_PINS[code];
  if (wrongPin) throw new WrongFields<{ pin: string }>({ pin: wrongPin });
  const words = code.replaceAll('_', ' ');
  throw new UserActionError(REFUSALS[code] ?? `${words.charAt(0).toUpperCase()}${words.slice(1)}.`);
}

const PATIENCE_MS = 10_000;
const LOOK_AGAIN_MS = 700;
const rest = (time: number) => new Promise((resolve) => setTimeout(resolve, time));

/** An employee's own page: whoever holds its link sees their ID card, and with their PIN they see the rest. */
export const employeePublicPassService = {
  /** Null where the app knows no address on the web. */
  buildUrl: (token: string): string | null => KORVEL_WEB_APP_URL && employeeDigitalIdQrValue(token),

  async ensureToken({ id, digitalIdToken }: Employee): Promise<string> {
    if (digitalIdToken) return digitalIdToken;
    const token = newUuid();
    await employeeService.updateEmployee(id, {
      digitalIdToken: token,
      digitalIdIssuedAt: new Date().toISOString(),
    });
    return token;
  },

  /** Whether the page opens by now: a change of the card goes to the cloud by itself, and takes a moment. */
  async isPublished(token: string): Promise<boolean> {
    for (const end = Date.now() + PATIENCE_MS; ; await rest(LOOK_AGAIN_MS)) {
      const found = await employeePublicPassService.lookup(token).catch(() => null);
      if (found || Date.now() > end) return found !== null;
    }
  },

  /** A new code: whoever has a copy of the card before opens nothing with it any more. */
  async generate(employee: Employee): Promise<Employee> {
    const { id, digitalIdToken, digitalIdIssuedAt } = employee;
    if (!isWorking(employee)) {
      throw new UserActionError('Reactivate this employee before generating a digital ID.');
    }
    const token = newUuid();
    const issued = await employeeService.updateEmployee(id, {
      digitalIdToken: token,
      digitalIdIssuedAt: new Date().toISOString(),
    });
    if (await employeePublicPassService.isPublished(token)) return issued;
    // The card before works on: they would stand before a till that knows neither.
    await employeeService.updateEmployee(id, { digitalIdToken, digitalIdIssuedAt });
    throw new UserActionError('Digital ID was not published. Check the connection and try again.');
  },

  /** The PIN of their own page. It is tried at once: nobody is handed one that opens nothing. */
  async setPortalPin(employee: Employee, typed: string): Promise<Employee> {
    await requireRight('payroll.edit');
    const pin = typed.trim();
    if (!isPin(pin)) throw new UserActionError('Use a 4–6 digit employee portal PIN.');
    const cloud = await openCloud();
    if (!cloud) throw new UserActionError('Connect to the internet to set the employee portal PIN.');
    const token = await employeePublicPassService.ensureToken(employee);
    if (!(await employeePublicPassService.isPublished(token))) {
      throw new UserActionError('Connect to the internet to set the employee portal PIN.');
    }
    const { error } = await cloud.rpc('korvel_set_employee_portal_pin', {
      p_employee_id: employee.id,
      p_pin: pin,
    });
    if (error) throw error;
    await employeePublicPassService.unlock(token, pin).catch(() => {
      throw new UserActionError('The PIN could not be verified after saving. Please try again.');
    });
    return employeeService.updateEmployee(employee.id, { portalPinConfigured: true });
  },

  async lookup(pass: string): Promise<PublicEmployeeCard | null> {
    const token = tokenFromEmployeeDigitalIdScan(pass);
    if (!token) return null;
    return call<PublicEmployeeCard | null>('korvel_public_employee_pass_lookup', { p_public_token: token });
  },

  async unlock(pass: string, pin: string): Promise<EmployeePortalView> {
    const token = tokenFromEmployeeDigitalIdScan(pass);
    if (!token || !isPin(pin.trim())) throw new UserActionError('Enter the 4–6 digit employee PIN.');
    return call('korvel_employee_portal_unlock', { p_public_token: token, p_pin: pin.trim() });
  },
};
