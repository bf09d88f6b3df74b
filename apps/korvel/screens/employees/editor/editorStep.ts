import type { Form } from '@/apps/korvel/components/forms/useForm';
import type { Employee } from '@/apps/korvel/offline/employees/types';
import type { EditorValues } from './editorValues';

export interface EditorStepProps {
  form: Form<EditorValues>;
  /** Absent: somebody new. */
  employee?: Employee;
  /** Whoever is no owner makes nobody a manager. */
  isOwner: boolean;
}
