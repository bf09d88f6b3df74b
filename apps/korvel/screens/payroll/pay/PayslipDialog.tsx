import { useRef, useState } from 'react';
import { ScrollView, StyleSheet, View } from 'react-native';
import { sayFailure } from '@/apps/korvel/components/forms/sayFailure';
import { PyIcPrinter } from '@/apps/korvel/components/payroll/payrollIcons';
import { LazyViewShot, type ViewCapture } from '@/apps/korvel/components/printing/LazyViewShot';
import { useCan } from '@/apps/korvel/components/session/useCan';
import { useShopName } from '@/apps/korvel/components/workspace/BusinessWorkspaceProvider';
import {
  exportPayslipPdf,
  printPayslipA4,
  printPayslipThermal,
  requirePayExport,
} from '@/apps/korvel/services/payroll/payPapers';
import type { PayRunRow } from '@/apps/korvel/services/payroll/payRun';
import { payslipPaper } from '@/apps/korvel/services/payroll/payslipPaper';
import { shareGeneratedFile } from '@/apps/korvel/services/printing/documents/shareGeneratedFile';
import { notify } from '@/platform/device/dialogs';
import { fillText } from '@/platform/values/filledText';
import { atoms } from '@/ui/atoms';
import { KeyboardSafeFormModal } from '@/ui/forms/KeyboardSafeFormModal';
import { KitButton } from '@/ui/kit/KitButton';
import { KitIconButton } from '@/ui/kit/KitIconButton';
import { usePaperText } from '@/ui/language/useVisibleText';
import { ChoiceMenu } from '@/ui/lists/ChoiceMenu';
import { moduleColors } from '@/ui/tokens';
import { useAction } from '@/ui/useAction';
import { PayslipSheet } from './PayslipSheet';

export interface PayslipDialogProps {
  row: PayRunRow;
  onClose: () => void;
}

/** The payslip as its employee gets it: to look at, print and send. */
export function PayslipDialog({ row, onClose }: PayslipDialogProps) {
  const say = usePaperText();
  const businessName = useShopName(row.record.branchId);
  // Who may see wages may still not hand them on.
  const mayExport = useCan('payroll.approve', 'payroll.manage');
  const [isPrinting, setPrinting] = useState(false);
  const shot = useRef<ViewCapture>(null);
  const { action, act } = useAction<'image' | 'pdf' | 'print'>();
  const paper = payslipPaper(row, row.employee, businessName, say);
  const name = row.employee.fullName;

  const shareImage = () =>
    act('image', () =>
      (async () => {
        await requirePayExport();
        const uri = await shot.current?.capture?.();
        await shareGeneratedFile({
          uri,
          fileName: `payslip-${name}-${row.record.to}`,
          mimeType: 'image/png',
          title: fillText('Send {name} payslip as image', { name }),
        });
      })().catch(sayFailure('Image share failed')),
    );
  const print = (work: () => Promise<unknown>, failure: string) => () => {
    setPrinting(false);
    void act('print', () => work().catch(sayFailure(failure)));
  };
  const thermal = (width: 32 | 48) =>
    print(async () => {
      const printer = await printPayslipThermal(row, width);
      if (printer) await notify('Payslip sent', fillText('Printed on {name}.', { name: printer.name }));
    }, 'Thermal print failed');

  return (
    <KeyboardSafeFormModal
      visible
      title="Payslip"
      subtitle={`${name} · ${paper.period}`}
      onClose={onClose}
      maxWidth={900}
      preferredHeight={1000}
      scrollEnabled={false}
      testID="payroll-payslip-pdf-preview"
      headerRight={
        mayExport ? (
          <KitIconButton
            aria-label="Print payslip"
            icon={<PyIcPrinter size={20} color={moduleColors.payroll.dark} />}
            onPress={() => setPrinting(true)}
          />
        ) : null
      }
      footer={
        mayExport ? (
          <View style={atoms.row}>
            <KitButton
              tone="secondary"
              label="Share image"
              busy={action === 'image'}
              onPress={shareImage}
              style={atoms.grow}
            />
            <KitButton
              label="Save / Share PDF"
              busy={action === 'pdf'}
              onPress={() => act('pdf', () => exportPayslipPdf(row).catch(sayFailure('PDF export failed')))}
              style={atoms.grow}
            />
          </View>
        ) : null
      }
    >
      <ScrollView contentContainerStyle={styles.stage}>
        <LazyViewShot ref={shot} options={{ format: 'png', quality: 1 }} style={styles.sheet}>
          <PayslipSheet paper={paper} />
        </LazyViewShot>
      </ScrollView>
      <ChoiceMenu
        visible={isPrinting}
        title="Print payslip"
        closeName="Close payslip menu"
        onClose={() => setPrinting(false)}
        choices={[
          { key: '58', label: '58mm', onPress: thermal(32) },
          { key: '80', label: '80mm', onPress: thermal(48) },
          { key: 'a4', label: 'A4 / PDF', onPress: print(() => printPayslipA4(row), 'Document unavailable') },
        ]}
      />
    </KeyboardSafeFormModal>
  );
}

const styles = StyleSheet.create({
  stage: { padding: 6, backgroundColor: '#E6F3F1' },
  sheet: { width: '100%' },
});
