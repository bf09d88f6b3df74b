import { AppText } from '@/ui/AppText';
import { Card } from '@/ui/planner/Card';

export function EmptyState({ title, body }: { title: string; body: string }) {
  return (
    <Card>
      <AppText variant="heading">{title}</AppText>
      <AppText muted>{body}</AppText>
    </Card>
  );
}
