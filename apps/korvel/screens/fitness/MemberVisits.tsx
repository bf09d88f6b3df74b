import { RecordList } from '@/apps/korvel/components/lists/RecordList';
import type { RecordColumn } from '@/apps/korvel/components/lists/recordColumns';
import { useRecordPages } from '@/apps/korvel/components/lists/useRecordPages';
import type { BranchScope } from '@/apps/korvel/offline/store/storeRegistry';
import {
  type MemberVisit,
  pageMemberVisits,
  REFUSALS,
} from '@/apps/korvel/services/fitness/fitnessEntitlements';
import { nearTimeText } from '@/platform/values/timeTexts';

const columns: ReadonlyArray<RecordColumn<MemberVisit>> = [
  { title: 'Member', value: ({ customerName }) => customerName, share: 2 },
  { title: 'Plan', value: ({ planName }) => planName, share: 2 },
  { title: 'Came in', value: ({ at }) => nearTimeText(at), inCard: 'right' },
  {
    title: 'Let in all the same',
    value: ({ letInThough }) => letInThough && REFUSALS[letInThough],
    share: 2,
  },
];

/** Lists who came to the gym, and when. They check in at its door, under "Members & Entitlements". */
export function MemberVisits({ branch }: { branch: BranchScope }) {
  const found = useRecordPages<MemberVisit>({
    of: branch,
    domains: ['operations', 'customers'],
    page: (after, limit) => pageMemberVisits(branch, { after, limit }),
  });
  return (
    <RecordList
      found={found}
      columns={columns}
      empty={{
        title: 'Nobody has checked in yet.',
        subtitle: 'Members check in at the door, under “Members & Entitlements”.',
      }}
    />
  );
}
