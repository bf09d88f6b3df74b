/*
 * Draws the reports page from the shared planner lists and stores nothing itself, so the figures
 * are worked out afresh on a render. One column sets income against outflow and spending against
 * budgets; the other shows how far loans are repaid, what accounts hold, and the export buttons.
 * The income card takes its totals from the finance summary, while the category rows do their own
 * division. Amounts in the rows share one bold money format.
 */
import { Fragment } from 'react';
import { StyleSheet, View } from 'react-native';
import { useAppTheme } from '@/apps/mirevo/AppProvider';
import { ExportButtons } from '@/apps/mirevo/components/ExportButtons';
import { Columns, PlannerPage } from '@/apps/mirevo/components/PlannerPage';
import { ProgressBar } from '@/apps/mirevo/components/ProgressBar';
import { pesos } from '@/apps/mirevo/components/pesos';
import { getFinanceSummary, shareOf } from '@/apps/mirevo/state/financeSummary';
import { spentIn } from '@/apps/mirevo/state/spending';
import { fillText } from '@/platform/values/filledText';
import { AppText } from '@/ui/AppText';
import { atoms } from '@/ui/atoms';
import { Card } from '@/ui/planner/Card';
import { percent } from '@/ui/planner/formatters';
import { ListRow } from '@/ui/planner/ListRow';

export function ReportsScreen() {
  const { accounts, categories, loans, transactions } = useAppTheme();
  return (
    <PlannerPage title="Reports">
      <Columns
        left={
          <>
            <IncomeAndOutflow />
            <Card>
              <AppText variant="heading">Category spending</AppText>
              {categories.map((category) => {
                const spent = spentIn(category, transactions);
                // Leaving out zero also keeps 0 / 0 from the bar below. With a budget, 9400 of
                // 18,000 gives about 52; with none, or a budget of 0, the amount is divided by
                // itself and the bar gets 100. Overspending goes on above 100: 20,000 of 18,000
                // gives about 111.
                if (spent === 0) return null;
                return (
                  <Fragment key={category.id}>
                    <ListRow underlined={false} title={category.name} right={<Amount value={spent} />} />
                    <ProgressBar value={(spent / (category.monthlyBudget || spent)) * 100} />
                  </Fragment>
                );
              })}
            </Card>
          </>
        }
        right={
          <>
            <Card>
              <AppText variant="heading">Debt reduction chart</AppText>
              {loans.map(({ id, name, originalAmount, remainingBalance }) => (
                <ListRow
                  key={id}
                  title={name}
                  subtitle={fillText('{share} paid', {
                    share: percent(shareOf(originalAmount - remainingBalance, originalAmount)),
                  })}
                  right={<Amount value={remainingBalance} />}
                />
              ))}
            </Card>
            <Card>
              <AppText variant="heading">Account balance trend</AppText>
              {accounts.slice(0, 5).map(({ id, name, currentBalance }) => (
                <ListRow key={id} title={name} right={<Amount value={currentBalance} />} />
              ))}
            </Card>
            <ExportButtons />
          </>
        }
      />
    </PlannerPage>
  );
}

function Amount({ value }: { value: number }) {
  return <AppText style={atoms.bold}>{pesos(value)}</AppText>;
}

function IncomeAndOutflow() {
  const { accounts, transactions, loans, goals, theme } = useAppTheme();
  // The summary wants all four lists, though goals have no part in the three totals that are used
  // here.
  const { monthlyIncome, totalExpenses, debtPayments } = getFinanceSummary(
    accounts,
    transactions,
    loans,
    goals,
  );
  const { success, danger } = theme.colors;
  // Loan payments are a type of their own and not part of the expenses, so nothing counts twice.
  // The demo records give 7850 + 42,500 = 50,350 against an income of 75,000, and the bars share
  // the width in that proportion. The floor of 1 keeps a bar's share above zero when its total is
  // 0.
  const outflow = totalExpenses + debtPayments;
  return (
    <Card elevated>
      <AppText variant="heading">Income vs expenses</AppText>
      <View style={styles.bars} aria-hidden>
        <View style={[styles.bar, { flex: Math.max(1, monthlyIncome), backgroundColor: success }]} />
        <View style={[styles.bar, { flex: Math.max(1, outflow), backgroundColor: danger }]} />
      </View>
      <AppText muted>
        {fillText('Income {income} · Outflow {outflow}', {
          income: pesos(monthlyIncome),
          outflow: pesos(outflow),
        })}
      </AppText>
    </Card>
  );
}

const styles = StyleSheet.create({
  bars: { flexDirection: 'row', gap: 8, height: 22 },
  bar: { borderRadius: 999 },
});
