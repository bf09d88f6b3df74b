import { useState } from 'react';
import { View } from 'react-native';
import { DocumentTemplateSettingsModal } from '@/apps/korvel/components/quotations/template/DocumentTemplateSettingsModal';
import { useCan } from '@/apps/korvel/components/session/useCan';
import { Outcome } from '@/apps/korvel/components/settings/SettingRows';
import { pushRoute } from '@/apps/korvel/components/shell/openRoute';
import { useLoaded } from '@/apps/korvel/components/sync/useLoaded';
import { useBusinessWorkspace } from '@/apps/korvel/components/workspace/BusinessWorkspaceProvider';
import { quotationRights } from '@/apps/korvel/offline/orders/quotations/quotationRights';
import type { PlenboQuotationTemplate } from '@/apps/korvel/offline/printing/paperRecords';
import { FinancePolicyForm } from '@/apps/korvel/screens/purchasing/spending/payables/FinancePolicyForm';
import { SettingsPage } from '@/apps/korvel/screens/settings/SettingsPage';
import { paperIdentity } from '@/apps/korvel/services/quotations/paperIdentity';
import { paperPolicy } from '@/apps/korvel/services/quotations/paperPolicy';
import {
  PLENBO_PDF_TEMPLATE_PALETTES,
  resolveQuotationTemplate,
  savePdfTemplate,
  savePdfTemplateColors,
  type TemplateColors,
} from '@/apps/korvel/services/quotations/papers/branchTemplates';
import { classifyUserFacingError } from '@/apps/korvel/services/support/userFacingErrors';
import { fillText } from '@/platform/values/filledText';
import { AppText } from '@/ui/AppText';
import { atoms } from '@/ui/atoms';
import { KitButton } from '@/ui/kit/KitButton';
import { KitEmptyState } from '@/ui/kit/KitEmptyState';
import { KitSectionCard } from '@/ui/kit/KitSectionCard';
import { LoadingSpinner } from '@/ui/lists/LoadingSpinner';
import { useAction } from '@/ui/useAction';
import { DriveCard } from './DriveCard';
import { NumberingCard } from './NumberingCard';
import { Palettes, PaperLook } from './PaperLook';
import { PlenboWorkbookImportModal } from './PlenboWorkbookImportModal';

/** How a branch's quotations and other papers look, count and speak, and what else a supplier sets up once. */
export function PapersTab() {
  const { businessId, branchId } = useBusinessWorkspace();
  const found = useLoaded({
    of: [businessId, branchId],
    domains: ['documents'],
    async load() {
      const identity = await paperIdentity();
      const [template, sequence] = await Promise.all([
        resolveQuotationTemplate(identity),
        paperPolicy({ businessId, branchId }),
      ]);
      return { identity, template, sequence };
    },
  });
  const mayManage = useCan(quotationRights.manage);
  const held = [
    mayManage,
    useCan(quotationRights.write),
    useCan(quotationRights.work),
    useCan(quotationRights.collect),
  ];
  const mayManageRoles = useCan('roles.manage');
  const [open, setOpen] = useState<'template' | 'import' | 'policy'>();
  const [said, setSaid] = useState({ text: '', isGood: true });
  const { action, act } = useAction<'template' | 'colors'>((error) =>
    setSaid({ text: classifyUserFacingError(error).message, isGood: false }),
  );
  if (!found.value) {
    return found.state === 'failed' ? (
      <KitEmptyState
        title="These settings could not be opened."
        action={{ label: 'Try again', onPress: found.again }}
      />
    ) : (
      <LoadingSpinner />
    );
  }
  const { identity, template, sequence } = found.value;

  const save = (edited: PlenboQuotationTemplate) =>
    act('template', async () => {
      await savePdfTemplate(identity, edited);
      setOpen(undefined);
      setSaid({ text: 'Saved. The next papers look like this.', isGood: true });
    });
  const color = (palette: TemplateColors & { label: string }) =>
    act('colors', async () => {
      await savePdfTemplateColors(identity, palette);
      setSaid({
        text: fillText('{palette}: the next papers have these colors.', { palette: palette.label }),
        isGood: true,
      });
    });
  const edit = (label: string) =>
    mayManage ? (
      <KitButton compact tone="secondary" label={label} onPress={() => setOpen('template')} />
    ) : (
      <AppText muted>Your role can view these branch settings.</AppText>
    );

  return (
    <SettingsPage>
      <Outcome {...said} />
      <KitSectionCard
        title="Business profile"
        subtitle="Used on every new quotation, Billing Statement, Sales Receipt, and transaction-history PDF."
      >
        <View style={atoms.gapMd}>
          <View>
            <AppText translate={false} style={atoms.semibold}>
              {template.legalName || identity.businessName}
            </AppText>
            <AppText translate={false} muted>
              {[identity.branchName, template.address ?? identity.branchAddress].filter(Boolean).join(' · ')}
            </AppText>
            <AppText muted>
              {template.tin ? fillText('TIN {tin}', { tin: template.tin }) : 'Add TIN in template settings'}
            </AppText>
          </View>
          {edit('Edit profile & wording')}
        </View>
      </KitSectionCard>
      <KitSectionCard
        title="Template colors & branding"
        subtitle="The active colours flow into quotation, statement, and history PDFs."
      >
        <View style={atoms.gapMd}>
          <PaperLook template={template} />
          <Palettes
            palettes={PLENBO_PDF_TEMPLATE_PALETTES}
            chosen={template.primaryColor}
            disabled={!mayManage || action !== null}
            onChoose={color}
          />
        </View>
      </KitSectionCard>
      <NumberingCard
        key={`${sequence.prefix}:${sequence.startNumber}`}
        sequence={sequence}
        onSaved={found.again}
      />
      <KitSectionCard title="Default terms & conditions" subtitle="Each new quotation starts with them.">
        <View style={atoms.gapMd}>
          <AppText translate={!template.defaultTerms}>
            {template.defaultTerms || 'No default terms saved.'}
          </AppText>
          <View>
            <AppText style={atoms.semibold}>Payment instructions</AppText>
            <AppText translate={!template.paymentInstructions}>
              {template.paymentInstructions || 'No payment instructions saved.'}
            </AppText>
          </View>
          {edit('Edit terms and payment text')}
        </View>
      </KitSectionCard>
      {mayManage ? (
        <KitSectionCard
          title="Finance & fulfillment policy"
          subtitle="From when on a quotation is money owed, and when its goods leave the stock."
        >
          <KitButton compact tone="secondary" label="Edit policy" onPress={() => setOpen('policy')} />
        </KitSectionCard>
      ) : null}
      <DriveCard />
      <KitSectionCard
        title="Import workbook"
        subtitle="Bring your catalogue and clients over from a spreadsheet. You see each sheet before anything is saved."
      >
        <KitButton
          compact
          tone="secondary"
          label="Review and import workbook"
          onPress={() => setOpen('import')}
        />
      </KitSectionCard>
      <KitSectionCard
        title="Permissions summary"
        subtitle="The same role permissions apply across every Plenbo screen and action."
      >
        <View style={atoms.gapMd}>
          <AppText>
            {fillText('Your role has {count} of the {all} permissions for quotations, accounts and papers.', {
              count: held.filter(Boolean).length,
              all: held.length,
            })}
          </AppText>
          {mayManageRoles ? (
            <KitButton
              compact
              tone="secondary"
              label="Manage roles and permissions"
              onPress={() => void pushRoute('/korvel/roles')}
            />
          ) : (
            <AppText muted>Ask the branch owner to change this role’s permissions.</AppText>
          )}
        </View>
      </KitSectionCard>
      {open === 'template' ? (
        <DocumentTemplateSettingsModal
          template={template}
          saving={action === 'template'}
          onSave={save}
          onClose={() => setOpen(undefined)}
        />
      ) : null}
      {open === 'policy' ? (
        <FinancePolicyForm branch={{ businessId, branchId }} onClose={() => setOpen(undefined)} />
      ) : null}
      {open === 'import' ? <PlenboWorkbookImportModal onClose={() => setOpen(undefined)} /> : null}
    </SettingsPage>
  );
}
