import { useKorvelRole } from '@/apps/korvel/components/session/useKorvelRole';
import { KorvelShell } from '@/apps/korvel/components/shell/KorvelShell';
import type { RecordFields } from '@/apps/korvel/offline/store/recordFields';
import type { Page } from '@/apps/korvel/services/shell/page';
import { RecordsOf, type RecordsOfProps } from './RecordsOf';

export interface RecordsPageProps<F extends RecordFields> extends Omit<RecordsOfProps<F>, 'title'> {
  page: Page;
}

/** A page that shows all records of a kind. */
export const RecordsPage = <F extends RecordFields>({ page: { title }, ...records }: RecordsPageProps<F>) => (
  <KorvelShell role={useKorvelRole()} title={title} fillHeight showHeader>
    <RecordsOf title={title} {...records} />
  </KorvelShell>
);
