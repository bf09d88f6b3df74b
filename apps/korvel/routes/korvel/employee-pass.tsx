import { OutsidePage } from '@/apps/korvel/components/shell/OutsidePage';

export default function EmployeePassRoute() {
  return <OutsidePage />;
}
