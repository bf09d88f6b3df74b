import ClipboardList from 'lucide-react-native/icons/clipboard-list';
import FileText from 'lucide-react-native/icons/file-text';
import FlaskConical from 'lucide-react-native/icons/flask-conical';
import Paperclip from 'lucide-react-native/icons/paperclip';
import Pill from 'lucide-react-native/icons/pill';
import type { ReactNode } from 'react';
import { StyleSheet, View } from 'react-native';
import type { BillingStatus, PatientRecord } from '@/apps/korvel/offline/clinic/types';
import type { Billing } from '@/apps/korvel/services/clinic/billings';
import { uploadStatusOf } from '@/apps/korvel/services/clinic/medicalRecords';
import type { Visit } from '@/apps/korvel/services/clinic/visit';
import { dayText } from '@/platform/values/businessDate';
import { formatPeso } from '@/platform/values/money';
import { AppText } from '@/ui/AppText';
import { atoms } from '@/ui/atoms';
import type { LineIcon } from '@/ui/icons/lineIcons';
import { KitStatusChip, type KitStatusTone } from '@/ui/kit/KitStatusChip';
import { colors, radii, spacing } from '@/ui/tokens';
import { medicineName, medicineUse } from './recordTexts';

interface RowProps {
  icon: LineIcon;
  title: string;
  details: ReadonlyArray<string | undefined>;
  /** Shown in lists of many people. */
  patientName?: string;
  right?: ReactNode;
}

/** One record, in a list of them. */
const Row = ({ icon: Icon, title, details, patientName, right }: RowProps) => (
  <View style={styles.row}>
    <View style={styles.mark}>
      <Icon size={20} color="#6D28D9" />
    </View>
    <View style={atoms.words}>
      <AppText translate={false} style={atoms.semibold}>
        {title}
      </AppText>
      <AppText muted translate="dates">
        {[patientName, ...details].filter(Boolean).join(' · ')}
      </AppText>
    </View>
    {right}
  </View>
);

const CHIPS: Readonly<Record<string, { label: string; tone: KitStatusTone }>> = {
  draft: { label: 'Draft', tone: 'warning' },
  final: { label: 'Final', tone: 'success' },
  assigned: { label: 'To fill in', tone: 'warning' },
  submitted: { label: 'Filled in', tone: 'success' },
  queued: { label: 'Waits for the internet', tone: 'neutral' },
  unpaid: { label: 'Unpaid', tone: 'danger' },
  partially_paid: { label: 'Partially paid', tone: 'warning' },
  paid: { label: 'Paid', tone: 'success' },
  voided: { label: 'Voided', tone: 'neutral' },
};

export const BillingChip = ({ status }: { status: BillingStatus }) => (
  <KitStatusChip {...(CHIPS[status] ?? { label: status })} />
);

const recordStatusOf = (record: PatientRecord): string | undefined => {
  if (record.kind === 'prescription') return undefined;
  if (record.kind === 'file') return uploadStatusOf(record) === 'queued' ? 'queued' : undefined;
  return record.status;
};

const ICONS = { prescription: Pill, result: FlaskConical, form: ClipboardList, file: Paperclip } as const;

export function MedicalRecordRow({ record, patientName }: { record: PatientRecord; patientName?: string }) {
  const chip = CHIPS[recordStatusOf(record) ?? ''];
  const common = { icon: ICONS[record.kind], patientName, right: chip ? <KitStatusChip {...chip} /> : null };
  if (record.kind === 'prescription') {
    const details = [medicineUse(record), dayText(record.issuedAt), record.providerName];
    return <Row {...common} title={medicineName(record)} details={details} />;
  }
  const title = record.kind === 'file' ? record.fileName : record.templateName;
  return <Row {...common} title={title} details={[dayText(record.createdAt), record.providerName]} />;
}

export const BillingRow = ({ billing, patientName }: { billing: Billing; patientName?: string }) => (
  <Row
    icon={FileText}
    title={billing.serviceNames.join(', ') || billing.invoiceNumber}
    patientName={patientName}
    details={[dayText(billing.issuedAt), billing.invoiceNumber]}
    right={
      <View style={styles.sums}>
        <AppText translate={false} style={[atoms.semibold, billing.balance > 0 && atoms.danger]}>
          {formatPeso(billing.balance > 0 ? billing.balance : billing.amount)}
        </AppText>
        <BillingChip status={billing.status} />
      </View>
    }
  />
);

/** A visit that is over, in a line. */
export const PastVisit = ({ visit }: { visit: Visit }) => (
  <View style={styles.visit}>
    <AppText style={styles.day}>{dayText(visit.date)}</AppText>
    <View style={atoms.words}>
      <AppText translate={false} style={atoms.semibold}>
        {visit.lines.map(({ serviceName }) => serviceName).join(', ')}
      </AppText>
      <AppText muted translate={false}>
        {[...new Set(visit.lines.flatMap(({ providerName }) => providerName ?? []))].join(', ')}
      </AppText>
    </View>
  </View>
);

const styles = StyleSheet.create({
  row: {
    flex: 1,
    minHeight: 60,
    flexDirection: 'row',
    alignItems: 'center',
    gap: spacing.md,
    paddingVertical: spacing.sm,
  },
  mark: {
    width: 40,
    height: 40,
    alignItems: 'center',
    justifyContent: 'center',
    borderRadius: radii.md,
    backgroundColor: '#F0EAFE',
  },
  sums: { alignItems: 'flex-end', gap: 3 },
  visit: {
    flexDirection: 'row',
    gap: spacing.md,
    paddingVertical: spacing.sm,
    borderTopWidth: 1,
    borderTopColor: colors.border,
  },
  day: { width: 92, fontWeight: '600' },
});
