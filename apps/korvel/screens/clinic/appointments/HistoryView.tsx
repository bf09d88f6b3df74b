import { useState } from 'react';
import { VisitRow } from '@/apps/korvel/components/clinic/VisitRow';
import { VisitStatusChip, visitStatusLabel } from '@/apps/korvel/components/clinic/visitLook';
import { sayFailure } from '@/apps/korvel/components/forms/sayFailure';
import { RecordList } from '@/apps/korvel/components/lists/RecordList';
import { PHONE_COLUMN, type RecordColumn, unlessEmpty } from '@/apps/korvel/components/lists/recordColumns';
import { type FoundRecords, useRecordPages } from '@/apps/korvel/components/lists/useRecordPages';
import { useTableExport } from '@/apps/korvel/components/lists/useTableExport';
import { HtmlDocumentPreviewModal } from '@/apps/korvel/components/printing/HtmlDocumentPreviewModal';
import { useLoaded } from '@/apps/korvel/components/sync/useLoaded';
import { VISIT_STATUSES } from '@/apps/korvel/offline/orders/visitStages';
import type { BranchScope } from '@/apps/korvel/offline/store/storeRegistry';
import { servicesIn, type Visit } from '@/apps/korvel/services/clinic/visit';
import { pageOfVisits } from '@/apps/korvel/services/clinic/visits';
import { moneyColumn, tableOnPaper } from '@/apps/korvel/services/printing/exportTable';
import { exportRowsCsv } from '@/apps/korvel/services/printing/tableExports';
import { sayOnPaper } from '@/platform/values/sayOnPaper';
import { clockSpanText, clockText, shortDayText } from '@/platform/values/timeTexts';
import { DateRangeExportToolbar } from '@/ui/lists/DateRangeToolbar';
import type { DateRange } from '@/ui/lists/datePresets';
import type { VisitActs } from './useVisitActs';

/** Medicine that was sold with the visit has none. */
const providersOf = (visit: Visit, anyone: string) =>
  servicesIn(visit)
    .map(({ providerName }) => providerName ?? anyone)
    .join('; ');

const columns: ReadonlyArray<RecordColumn<Visit>> = [
  { title: 'Date', value: ({ date }) => date, text: ({ date }) => shortDayText(date) },
  {
    title: 'Time',
    value: ({ startTime, endTime, isWalkIn }) =>
      isWalkIn ? clockText(startTime) : clockSpanText(startTime, endTime),
  },
  { title: 'Patient', value: ({ patientName }) => patientName, share: 1.5 },
  { title: 'Contact', value: ({ patientPhone }) => patientPhone ?? '', minWidth: PHONE_COLUMN },
  {
    title: 'Services',
    value: ({ lines }) => lines.map(({ serviceName }) => serviceName).join('; '),
    share: 1.5,
  },
  {
    title: 'Providers',
    value: (visit) => providersOf(visit, 'Any provider'),
    text: (visit) => providersOf(visit, sayOnPaper('Any provider')),
    share: 1.3,
  },
  {
    title: 'Status',
    value: ({ status }) => visitStatusLabel(status),
    isWord: true,
    draw: ({ status }) => <VisitStatusChip status={status} />,
  },
  moneyColumn<Visit>('Expected Amount', ({ expectedAmount }) => expectedAmount),
  { title: 'Notes', value: ({ note }) => note ?? '' },
];

interface HistoryViewProps {
  branch: BranchScope;
  acts: VisitActs;
  /** The days that it opens with. */
  range: DateRange;
  /** A link asks for them on paper at once. */
  previews?: boolean;
}

/** All visits that there ever were, and files of exactly those that are shown. */
export function HistoryView({ branch, acts, range, previews = false }: HistoryViewProps) {
  const [isPreviewing, setPreviewing] = useState(previews);
  const [filter, setFilter] = useState({ search: '', from: range.from, until: range.to, status: '' });
  const { search, from, until, status } = filter;
  const found = useRecordPages({
    of: branch,
    by: filter,
    domains: ['operations'],
    page: (after, limit) =>
      pageOfVisits(
        {
          ...branch,
          search,
          from: from || undefined,
          until: until || undefined,
          status: VISIT_STATUSES.find((each) => each === status),
        },
        { after, limit },
      ),
  });
  const title = `Solvani Detailed Visits · ${from} to ${until}`;
  const fileName = `solvani-visits-${from}-to-${until}`;
  const { outcome, save } = useTableExport(
    { columns, fileName, title },
    async () => (await found.all?.()) ?? [],
  );
  return (
    <>
      {isPreviewing && found.value ? (
        <VisitsPaper title={title} fileName={fileName} found={found} onClose={() => setPreviewing(false)} />
      ) : null}
      <RecordList
        found={found}
        columns={unlessEmpty('Notes', columns, found.value)}
        card={(visit) => <VisitRow visit={visit} day={shortDayText(visit.date)} isDetailed />}
        onOpen={acts.showAll}
        header={
          <DateRangeExportToolbar
            withToday
            from={from}
            to={until}
            onFromChange={(day) => setFilter((now) => ({ ...now, from: day }))}
            onToChange={(day) => setFilter((now) => ({ ...now, until: day }))}
            onCsv={save('csv')}
            onXlsx={save('xlsx')}
            onPdf={save('pdf')}
          />
        }
        filters={{
          fields: [
            { name: 'search', label: 'Search patient, service, or provider', kind: 'text' },
            {
              name: 'status',
              label: 'Filter visit history by status',
              kind: 'choice',
              options: [
                { key: '', label: 'All' },
                ...VISIT_STATUSES.map((key) => ({ key, label: visitStatusLabel(key) })),
              ],
            },
          ],
          values: filter,
          onChange: setFilter,
        }}
        news={outcome}
        empty={{ title: 'No visits match these filters.' }}
      />
    </>
  );
}

interface VisitsPaperProps {
  title: string;
  fileName: string;
  found: FoundRecords<Visit>;
  onClose: () => void;
}

/** The list as it will be printed, or goes out as a file. */
function VisitsPaper({ title, fileName, found, onClose }: VisitsPaperProps) {
  const { value: html } = useLoaded({
    of: title,
    load: async () => tableOnPaper({ title, columns }, (await found.all?.()) ?? []),
  });
  return (
    <HtmlDocumentPreviewModal
      visible={html !== undefined}
      title={title}
      html={html ?? ''}
      isSingle
      shareEnabled
      onCsv={() => void saveFile(fileName, found).catch(sayFailure('Document unavailable'))}
      onClose={onClose}
    />
  );
}

async function saveFile(fileName: string, found: FoundRecords<Visit>): Promise<void> {
  const visits = (await found.all?.()) ?? [];
  const rows = visits.map((visit) => columns.map(({ value }) => value(visit)));
  await exportRowsCsv(
    fileName,
    columns.map(({ title }) => sayOnPaper(title)),
    rows,
  );
}
