import { useState } from 'react';
import { useWindowDimensions, View } from 'react-native';
import { confirm, notify, showDialog } from '@/platform/device/dialogs';
import { AppText } from '@/ui/AppText';
import { KorvelDenseLayoutContext } from '@/ui/context/denseLayout';
import { Banknote, HandCoins, Plus, Printer, Wallet } from '@/ui/icons/lineIcons';
import { KitButton } from '@/ui/kit/KitButton';
import { KitDataWorkspace } from '@/ui/kit/KitDataWorkspace';
import { KitEmptyState } from '@/ui/kit/KitEmptyState';
import { KitListRow } from '@/ui/kit/KitListRow';
import { KitSectionCard } from '@/ui/kit/KitSectionCard';
import { KitStatGrid } from '@/ui/kit/KitStatGrid';
import { KitStatusChip } from '@/ui/kit/KitStatusChip';
import { KitTabs } from '@/ui/kit/KitTabs';
import type { KitStat } from '@/ui/kit/kitStat';
import { NotebookTabs } from '@/ui/kit/NotebookTabs';
import { ShellCard } from '@/ui/kit/ShellCard';
import { breakpoints, colors, moduleColors } from '@/ui/tokens';
import { Chapter, Row, Specimen } from './Specimen';

function ignore() {}

const longTexts = [
  'Mga produktong malapit nang maubos sa lahat ng branch ngayong linggo',
  'Tingnan ang buong listahan ng mga supplier',
  'Barangay Poblacion, San Jose del Monte, Bulacan',
] as const;

const stats: KitStat[] = [
  {
    label: 'Sales',
    value: '₱18,420.50',
    sub: 'Today',
    color: moduleColors.pos.primary,
    icon: <Banknote size={18} color={moduleColors.pos.primary} />,
    onPress: ignore,
  },
  {
    label: 'Credit',
    value: '₱3,150.00',
    sub: '7 customers',
    color: moduleColors.credit.primary,
    soft: moduleColors.credit.soft,
    icon: <HandCoins size={18} color={moduleColors.credit.primary} />,
  },
  {
    label: 'Expenses',
    value: '₱1,234,567.89',
    sub: 'This month',
    color: moduleColors.expenses.primary,
    icon: <Wallet size={18} color={moduleColors.expenses.primary} />,
  },
];

const fiveStats: KitStat[] = [
  ...stats,
  { label: 'Inventory', value: '1,204', color: moduleColors.inventory.primary },
  { label: 'Payroll', value: '₱42,000.00', sub: 'This week', color: moduleColors.payroll.primary },
];

function SalesRows() {
  return (
    <>
      <KitListRow
        icon={<Banknote size={20} color={colors.brand} />}
        title="Lucky Me Pancit Canton Kalamansi 60g"
        subtitle="3 × ₱17.00"
        right="₱51.00"
        onPress={ignore}
      />
      <KitListRow
        icon={<HandCoins size={20} color={moduleColors.credit.primary} />}
        iconBg={moduleColors.credit.soft}
        title="Aling Nena"
        subtitle="Suki since 2019"
        meta="0917 555 0142"
        right="₱860.00"
        rightColor={colors.danger}
        chip={<KitStatusChip label="Unpaid" tone="danger" />}
        onPress={ignore}
      />
      <KitListRow title="Receipts" subtitle="12 items" right="₱1,020.00" last />
    </>
  );
}

export function KitSpecimens() {
  const [tab, setTab] = useState('sales');
  const [textTab, setTextTab] = useState('Settings');
  const isWide = useWindowDimensions().width >= breakpoints.mobile;
  return (
    <Chapter title="Kit">
      <Specimen name="Buttons">
        <Row>
          <KitButton label="Save" onPress={ignore} />
          <KitButton label="Add" onPress={ignore} icon={<Plus size={18} color={colors.textOnBrand} />} />
          <KitButton label="Cancel" tone="secondary" onPress={ignore} />
          <KitButton label="Delete" tone="danger" onPress={ignore} />
          <KitButton label="View all" tone="quiet" onPress={ignore} />
          <KitButton label="Save" busy onPress={ignore} />
          <KitButton label="Save" disabled onPress={ignore} />
          <KitButton
            label="Print"
            compact
            tone="secondary"
            onPress={ignore}
            icon={<Printer size={16} color={colors.brand} />}
          />
          <KitButton label="Apply" compact accent={moduleColors.reports.primary} onPress={ignore} />
        </Row>
      </Specimen>
      <Specimen name="Stat cards">
        <KitStatGrid stats={stats} />
      </Specimen>
      <Specimen name="Stat cards, tight on a phone">
        <KitStatGrid stats={fiveStats} />
      </Specimen>
      <Specimen name="Chips">
        <Row>
          <KitStatusChip label="Paid" tone="success" />
          <KitStatusChip label="Pending" tone="warning" />
          <KitStatusChip label="Failed" tone="danger" />
          <KitStatusChip label="Online" tone="info" />
          <KitStatusChip label="Inactive" />
          <KitStatusChip label="Utang" color={moduleColors.credit.dark} soft={moduleColors.credit.soft} />
        </Row>
      </Specimen>
      <Specimen name="Notebook tabs on a section card">
        <View>
          <NotebookTabs
            items={[
              { key: 'sales', label: 'Sales', badge: 12 },
              { key: 'products', label: 'Products' },
              { key: 'customers', label: 'Customers', badge: 0 },
              { key: 'expenses', label: 'Expenses' },
            ]}
            active={tab}
            onChange={setTab}
          />
          <KitSectionCard title="Sales" actionLabel="View all" onAction={ignore}>
            <SalesRows />
          </KitSectionCard>
        </View>
      </Specimen>
      <Specimen name="Text tabs, more than the width holds">
        <View>
          <KitTabs
            tabs={['All', 'Sales', 'Products', 'Customers', 'Employees', 'Suppliers', 'Reports', 'Settings']}
            active={textTab}
            onChange={setTextTab}
            accent={moduleColors.reports.primary}
          />
          <KitSectionCard>
            <KitEmptyState title={textTab} />
          </KitSectionCard>
        </View>
      </Specimen>
      <Specimen name="Empty section, bare section">
        <KitSectionCard title="Transactions">
          <KitEmptyState title="No sales yet" subtitle="Ring up the first sale and it shows here." />
        </KitSectionCard>
        <KitSectionCard padded={false} title="Notes">
          <AppText muted style={{ padding: 16 }}>
            No matching options.
          </AppText>
        </KitSectionCard>
      </Specimen>
      <Specimen name="Texts that are too long">
        <View>
          <NotebookTabs
            fitAll
            items={longTexts.map((text) => ({ key: text, label: text, badge: 128 }))}
            active={longTexts[0]}
            onChange={ignore}
          />
          <KitSectionCard title={longTexts[0]} actionLabel={longTexts[1]} onAction={ignore}>
            <KitListRow
              icon={<Banknote size={20} color={colors.brand} />}
              title={longTexts[0]}
              subtitle={longTexts[1]}
              meta={longTexts[2]}
              right="₱1,234,567.89"
              chip={<KitStatusChip label="Hindi pa nababayaran" tone="warning" />}
              onPress={ignore}
              last
            />
            <KitButton label={longTexts[0]} onPress={ignore} />
          </KitSectionCard>
        </View>
      </Specimen>
      <Specimen name="Shell cards">
        <Row>
          <ShellCard title="Sales">
            <AppText>Total</AppText>
            <AppText variant="metric">₱18,420.50</AppText>
          </ShellCard>
          <ShellCard title="Payroll">
            <AppText muted>Pending</AppText>
          </ShellCard>
        </Row>
      </Specimen>
      <Specimen name={isWide ? 'Data workspace, dense' : 'Data workspace'}>
        <KorvelDenseLayoutContext value={isWide}>
          <KitDataWorkspace stats={stats.slice(0, 2)} aside={<KitSectionCard title="Notes" />}>
            <KitSectionCard title="Sales" actionLabel="View all" onAction={ignore}>
              <SalesRows />
            </KitSectionCard>
          </KitDataWorkspace>
        </KorvelDenseLayoutContext>
      </Specimen>
      <Specimen name="Dialogs: two choices, a dangerous one, eight, one">
        <Row>
          <KitButton
            compact
            tone="secondary"
            label="Save"
            onPress={() => confirm({ title: 'Save changes', confirmLabel: 'Save' })}
          />
          <KitButton
            compact
            tone="secondary"
            label="Delete"
            onPress={() =>
              confirm({
                title: 'Set up another business?',
                message: longTexts[0],
                confirmLabel: 'Close & continue',
                destructive: true,
              })
            }
          />
          <KitButton
            compact
            tone="secondary"
            label="Print"
            onPress={() =>
              showDialog({
                title: 'Print',
                choices: [
                  ...['Sales', 'Products', 'Customers', 'Employees', 'Suppliers', 'Reports', 'Settings'].map(
                    (label) => ({ label, value: label }),
                  ),
                  { label: 'Cancel', value: '', style: 'cancel' },
                ],
                dismissValue: '',
              })
            }
          />
          <KitButton compact tone="secondary" label="Close" onPress={() => notify('Saved')} />
        </Row>
      </Specimen>
    </Chapter>
  );
}
