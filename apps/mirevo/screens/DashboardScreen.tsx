import { router } from 'expo-router';
import { StyleSheet, View } from 'react-native';
import { useAppTheme } from '@/apps/mirevo/AppProvider';
import { BrandLogo } from '@/apps/mirevo/components/BrandLogo';
import { ForgetsNote } from '@/apps/mirevo/components/ForgetsNote';
import { MetricCard } from '@/apps/mirevo/components/MetricCard';
import { Columns, PlannerPage } from '@/apps/mirevo/components/PlannerPage';
import { ProgressBar } from '@/apps/mirevo/components/ProgressBar';
import { pesos } from '@/apps/mirevo/components/pesos';
import { type FinanceSummary, getFinanceSummary } from '@/apps/mirevo/state/financeSummary';
import { fillText } from '@/platform/values/filledText';
import { AppText } from '@/ui/AppText';
import { atoms } from '@/ui/atoms';
import { Camera, type LineIcon, Mic, Wallet } from '@/ui/icons/lineIcons';
import { useVisibleText } from '@/ui/language/useVisibleText';
import { Button } from '@/ui/planner/Button';
import { Card } from '@/ui/planner/Card';
import { percent, shortDate } from '@/ui/planner/formatters';
import { ListRow } from '@/ui/planner/ListRow';
import { readableInk } from '@/ui/planner/readableInk';

const openAdd = () => router.push('/(tabs)/add');
const openReview = () => router.push('/review');

export function DashboardScreen() {
  const { accounts, transactions, loans, goals, receipts } = useAppTheme();
  const summary = getFinanceSummary(accounts, transactions, loans, goals);
  const spoken = transactions.filter(({ source }) => source === 'voice').length;
  return (
    <PlannerPage>
      <Header />
      <Columns
        left={
          <>
            <Projection summary={summary} />
            <Figures summary={summary} />
            <Progress summary={summary} />
          </>
        }
        right={
          <>
            <UpcomingPayments />
            <View style={atoms.wrap}>
              <QuickAction label="Add" icon={Wallet} onPress={openAdd} />
              <QuickAction label="Receipts" icon={Camera} onPress={openReview} />
              <QuickAction label="Voice" icon={Mic} onPress={openReview} />
            </View>
            <View style={styles.grid}>
              <MetricCard label="Receipt scans used" value={String(receipts.length)} />
              <MetricCard label="Voice entries used" value={String(spoken)} />
            </View>
            <ForgetsNote />
          </>
        }
      />
    </PlannerPage>
  );
}

function Header() {
  const { profile, reviewItems, theme } = useAppTheme();
  const { colors } = theme;
  const isWordmark = ['professional-wordmark', 'planner-wordmark'].includes(profile.logoStyle);
  const variant = profile.logoStyle === 'planner-wordmark' ? 'planner' : 'professional';
  return (
    <View style={styles.header}>
      <View style={atoms.fill}>
        {isWordmark ? (
          <BrandLogo compact width={125} height={50} variant={variant} />
        ) : (
          <AppText variant="heading">Mirevo & Debt Planner</AppText>
        )}
      </View>
      <Button variant="secondary" onPress={openReview} style={styles.queue}>
        <View style={atoms.line}>
          <AppText style={atoms.bold}>Review queue</AppText>
          <View style={[styles.count, { backgroundColor: colors.warning }]}>
            <AppText variant="caption" style={{ color: readableInk(colors.background, colors.warning) }}>
              {String(reviewItems.length)}
            </AppText>
          </View>
        </View>
      </Button>
    </View>
  );
}

/** The bar shows what becomes of the money: what stays, what goes to debts, what is spent. */
function Projection({ summary }: { summary: FinanceSummary }) {
  const { colors } = useAppTheme().theme;
  const { projectedEndingBalance, debtPayments, totalExpenses } = summary;
  const parts = [
    [colors.success, projectedEndingBalance],
    [colors.warning, debtPayments],
    [colors.danger, totalExpenses],
  ] as const;
  return (
    <Card elevated style={styles.projection}>
      <AppText muted>Projected Ending Balance</AppText>
      <AppText variant="title" numberOfLines={1} adjustsFontSizeToFit style={styles.balance}>
        {pesos(projectedEndingBalance)}
      </AppText>
      <View style={styles.bar} aria-hidden>
        {parts.map(([color, amount]) =>
          amount > 0 ? <View key={color} style={{ flex: amount, backgroundColor: color }} /> : null,
        )}
      </View>
      <AppText variant="caption" muted>
        Starting Cash + Income - Expenses - Debt Payments
      </AppText>
    </Card>
  );
}

function Figures({ summary }: { summary: FinanceSummary }) {
  const { colors } = useAppTheme().theme;
  const { cashRemaining } = summary;
  const tone = readableInk(cashRemaining < 0 ? colors.danger : colors.success, colors.surface);
  return (
    <>
      <View style={styles.grid}>
        <MetricCard label="Current cash" value={pesos(summary.currentCash)} />
        <MetricCard label="Monthly income" value={pesos(summary.monthlyIncome)} />
        <MetricCard label="Total expenses" value={pesos(summary.totalExpenses)} dot={colors.danger} />
        <MetricCard label="Debt payments" value={pesos(summary.debtPayments)} dot={colors.warning} />
      </View>
      <Card style={styles.remaining}>
        <AppText muted style={atoms.fill}>
          Cash Remaining
        </AppText>
        <AppText variant="metric" style={{ color: tone }}>
          {pesos(cashRemaining)}
        </AppText>
      </Card>
    </>
  );
}

function Progress({ summary }: { summary: FinanceSummary }) {
  return (
    <Card style={styles.progress}>
      <Share label="Debt-free progress" value={summary.debtFreeProgress} />
      <Share label="Goal progress" value={summary.goalProgress} />
    </Card>
  );
}

function Share({ label, value }: { label: string; value: number }) {
  return (
    <View style={styles.share}>
      <View style={atoms.line}>
        <AppText variant="caption" muted style={atoms.fill}>
          {label}
        </AppText>
        <AppText variant="caption">{percent(value)}</AppText>
      </View>
      <ProgressBar value={value} />
    </View>
  );
}

function UpcomingPayments() {
  const { transactions, loans } = useAppTheme();
  const say = useVisibleText();
  const awaited = transactions.filter(({ status }) => status !== 'paid').slice(0, 3);
  return (
    <Card>
      <AppText variant="heading" role="heading">
        Upcoming payments
      </AppText>
      {awaited.map(({ id, description, date, status, amount }) => (
        <ListRow
          key={id}
          title={description}
          subtitle={`${shortDate(date)} · ${say(status)}`}
          right={<Amount value={amount} />}
        />
      ))}
      {loans.map(({ id, name, lender, dueDate, minimumPayment }) => (
        <ListRow
          key={id}
          title={fillText('{loan} due', { loan: name })}
          subtitle={`${shortDate(dueDate)} · ${lender}`}
          right={<Amount value={minimumPayment} />}
        />
      ))}
    </Card>
  );
}

function Amount({ value }: { value: number }) {
  return <AppText style={atoms.bold}>{pesos(value)}</AppText>;
}

function QuickAction({ label, icon: Icon, onPress }: { label: string; icon: LineIcon; onPress: () => void }) {
  const { colors } = useAppTheme().theme;
  return (
    <Button variant="secondary" onPress={onPress} style={styles.action}>
      <View style={atoms.line}>
        <Icon size={16} color={colors.text} />
        <AppText style={atoms.bold}>{label}</AppText>
      </View>
    </Button>
  );
}

const styles = StyleSheet.create({
  header: { flexDirection: 'row', alignItems: 'center', gap: 12 },
  queue: { borderRadius: 24 },
  count: { minWidth: 22, paddingHorizontal: 6, paddingVertical: 3, borderRadius: 11, alignItems: 'center' },
  projection: { padding: 20 },
  balance: { fontSize: 40, lineHeight: 48 },
  bar: { flexDirection: 'row', height: 10, gap: 2, borderRadius: 5, overflow: 'hidden' },
  grid: { flexDirection: 'row', flexWrap: 'wrap', gap: 10 },
  remaining: { flexDirection: 'row', alignItems: 'center', paddingVertical: 12 },
  progress: { flexDirection: 'row', gap: 18 },
  share: { flex: 1, gap: 8, justifyContent: 'space-between' },
  action: { flexGrow: 1, minWidth: 96 },
});
