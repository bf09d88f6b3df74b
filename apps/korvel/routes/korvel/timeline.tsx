import { TimelineAuditScreen } from '@/apps/korvel/screens/timeline/TimelineAuditScreen';

export default function KorvelTimelineRoute() {
  return <TimelineAuditScreen />;
}
