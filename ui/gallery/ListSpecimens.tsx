import { useState } from 'react';
import { View } from 'react-native';
import { KitListRow } from '@/ui/kit/KitListRow';
import { DateRangeExportToolbar } from '@/ui/lists/DateRangeToolbar';
import { ExportMenuButton } from '@/ui/lists/ExportMenu';
import { LoadingSpinner } from '@/ui/lists/LoadingSpinner';
import { PerformanceFlatList } from '@/ui/lists/PerformanceFlatList';
import { TablePagination } from '@/ui/lists/TablePagination';
import { colors, radii } from '@/ui/tokens';
import { Chapter, Row, Specimen } from './Specimen';

function ignore() {}

const tenThousand = Array.from({ length: 10_000 }, (_, index) => index + 1);

export function ListSpecimens() {
  const [page, setPage] = useState(1);
  const [from, setFrom] = useState('');
  const [to, setTo] = useState('');
  return (
    <Chapter title="Lists">
      <Specimen name="Date range and export">
        <DateRangeExportToolbar
          from={from}
          to={to}
          onFromChange={setFrom}
          onToChange={setTo}
          onApply={ignore}
          applyDisabled={!from}
          onCsv={ignore}
          onPdf={ignore}
          upcoming
        />
      </Specimen>
      <Specimen name="Date range on a narrow phone, and without a button to apply it">
        <View style={{ width: 288, gap: 16 }}>
          <DateRangeExportToolbar
            from={from}
            to={to}
            onFromChange={setFrom}
            onToChange={setTo}
            onApply={ignore}
            onCsv={ignore}
            onPdf={ignore}
          />
          <DateRangeExportToolbar
            from={from}
            to={to}
            onFromChange={setFrom}
            onToChange={setTo}
            onCsv={ignore}
            onPdf={ignore}
          />
        </View>
      </Specimen>
      <Specimen name="Export alone">
        <Row>
          <ExportMenuButton onCsv={ignore} onPdf={ignore} />
          <ExportMenuButton onCsv={ignore} onPdf={ignore} compact />
        </Row>
      </Specimen>
      <Specimen name="Pager">
        <TablePagination page={page} totalItems={45} onPageChange={setPage} />
      </Specimen>
      <Specimen name="Spinners">
        <Row>
          <LoadingSpinner size="sm" />
          <LoadingSpinner label="Loading sales…" />
        </Row>
      </Specimen>
      <Specimen name="10,000 rows">
        <View
          style={{
            height: 360,
            backgroundColor: colors.surface,
            borderRadius: radii.lg,
            borderWidth: 1,
            borderColor: colors.border,
            paddingHorizontal: 12,
          }}
        >
          <PerformanceFlatList
            testID="long-list"
            data={tenThousand}
            keyExtractor={String}
            renderItem={({ item }) => (
              <KitListRow
                title={`Produkto ${item}`}
                subtitle="Stock"
                right={`₱${item}.00`}
                onPress={ignore}
              />
            )}
          />
        </View>
      </Specimen>
    </Chapter>
  );
}
