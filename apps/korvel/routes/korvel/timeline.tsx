import { useKorvelRole } from '@/apps/korvel/components/session/useKorvelRole';
import { TimelineAuditScreen } from '@/apps/korvel/screens/timeline/TimelineAuditScreen';

export default function KorvelTimelineRoute() {
  return <TimelineAuditScreen role={useKorvelRole()} />;
}
