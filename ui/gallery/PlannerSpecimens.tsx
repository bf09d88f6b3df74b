import { View } from 'react-native';
import { AppText } from '@/ui/AppText';
import { Button } from '@/ui/planner/Button';
import { Card } from '@/ui/planner/Card';
import { money, percent, shortDate } from '@/ui/planner/formatters';
import { ListRow } from '@/ui/planner/ListRow';
import { TextThemeProvider } from '@/ui/planner/textTheme';
import { themes } from '@/ui/planner/themes';
import { Chapter, Row, Specimen } from './Specimen';

export function PlannerSpecimens() {
  return (
    <Chapter title="Planner">
      <Row>
        {themes.map((theme) => (
          <Specimen key={theme.id} name={theme.name}>
            <TextThemeProvider theme={theme}>
              <View style={{ width: 320, padding: 16, gap: 12, backgroundColor: theme.colors.background }}>
                <Card>
                  <AppText variant="heading">Expenses</AppText>
                  <ListRow
                    title="Cash"
                    subtitle={shortDate('2026-06-05')}
                    right={<AppText>{money(10500)}</AppText>}
                  />
                  <ListRow title="Credit" right={<AppText muted>{percent(12.5)}</AppText>} />
                </Card>
                <Card elevated>
                  <AppText muted>Pending</AppText>
                </Card>
                <View style={{ flexDirection: 'row', gap: 8 }}>
                  <Button>Save</Button>
                  <Button variant="secondary">Edit</Button>
                  <Button variant="ghost">Cancel</Button>
                </View>
              </View>
            </TextThemeProvider>
          </Specimen>
        ))}
      </Row>
    </Chapter>
  );
}
