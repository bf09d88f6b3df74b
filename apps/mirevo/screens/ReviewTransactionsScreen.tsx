/*
 * Lists the suggested transactions that wait for a decision, and below them the days on which
 * receipt images expire. Each suggestion gets a card that offers to confirm, edit or delete it
 * through the shared planner state. The screen keeps no copy of the list: what it shows follows
 * the review items it is given. Whether a card is being edited is known to that card alone.
 */
import { useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { useAppTheme } from '@/apps/mirevo/AppProvider';
import { EmptyState } from '@/apps/mirevo/components/EmptyState';
import { PlannerPage } from '@/apps/mirevo/components/PlannerPage';
import { pesos } from '@/apps/mirevo/components/pesos';
import { ReviewItemForm } from '@/apps/mirevo/components/ReviewItemForm';
import type { PlannerReviewItem } from '@/apps/mirevo/state/plannerRecords';
import { fillText } from '@/platform/values/filledText';
import { AppText } from '@/ui/AppText';
import { atoms } from '@/ui/atoms';
import { useVisibleText } from '@/ui/language/useVisibleText';
import { Button } from '@/ui/planner/Button';
import { Card } from '@/ui/planner/Card';
import { shortDate } from '@/ui/planner/formatters';
import { ListRow } from '@/ui/planner/ListRow';

export function ReviewTransactionsScreen() {
  const { reviewItems, receipts } = useAppTheme();
  return (
    <PlannerPage back title="Review transactions">
      <AppText muted>
        OCR receipt results, voice-generated transactions, imported rows, uncategorized items, and possible
        duplicates land here before saving.
      </AppText>
      {reviewItems.length === 0 ? (
        <EmptyState title="Nothing to review" body="New OCR, voice, and import results will appear here." />
      ) : null}
      {reviewItems.map((item) => (
        <ReviewCard key={item.id} item={item} />
      ))}
      <Card>
        <AppText variant="heading">Receipt expiry</AppText>
        {receipts.map(({ id, merchant, expiresAt }) => (
          <ListRow
            key={id}
            title={merchant}
            subtitle={fillText('Image expires {date}; extracted data stays in app.', {
              date: shortDate(expiresAt),
            })}
          />
        ))}
        <AppText muted>
          Users should export or download receipt images before the 3-month retention date.
        </AppText>
      </Card>
    </PlannerPage>
  );
}

/**
 * Switches between a row of three buttons and the edit form, never both, so an item can't be
 * confirmed or deleted from here while its form is open. The duplicate warning only informs: the
 * Confirm button works with or without it.
 */
function ReviewCard({ item }: { item: PlannerReviewItem }) {
  const { confirmReviewItem, deleteReviewItem } = useAppTheme();
  // Kept for each card, and the cards are keyed by item id, so an open form stays with its item
  // when another one leaves the list.
  const [isEditing, setIsEditing] = useState(false);
  // The subtitle is joined into one string, so the category name goes through this on its own
  // beforehand. The source is put in as it is stored.
  const say = useVisibleText();
  const { id, title, source, date, category, amount, duplicateRisk } = item;
  return (
    <Card>
      <ListRow
        title={title}
        subtitle={`${source} · ${shortDate(date)} · ${say(category)}`}
        right={<AppText style={atoms.bold}>{pesos(amount)}</AppText>}
      />
      {duplicateRisk ? (
        <AppText muted>Possible duplicate detected. Confirm only if this is a separate transaction.</AppText>
      ) : null}
      {isEditing ? (
        <ReviewItemForm item={item} onDone={() => setIsEditing(false)} />
      ) : (
        <View style={atoms.row}>
          <Button onPress={() => confirmReviewItem(id)} style={styles.third}>
            Confirm
          </Button>
          <Button variant="secondary" onPress={() => setIsEditing(true)} style={styles.third}>
            Edit
          </Button>
          <Button variant="ghost" onPress={() => deleteReviewItem(id)} style={styles.third}>
            Delete
          </Button>
        </View>
      )}
    </Card>
  );
}

/**
 * Equal flex gives the three buttons the same width whatever their labels; the small side padding
 * leaves those labels more room.
 */
const styles = StyleSheet.create({ third: { flex: 1, paddingHorizontal: 6 } });
