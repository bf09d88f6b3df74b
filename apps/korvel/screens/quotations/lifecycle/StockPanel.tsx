import type { BranchScope } from '@/apps/korvel/offline/store/storeRegistry';
import { KitButton } from '@/ui/kit/KitButton';
import { Panel } from './Panel';
import type { PanelProps } from './panelProps';
import { putAside, ReservationChoices, useReservation } from './ReservationChoices';

/** Puts goods aside for a customer who accepted by link or without a line, or whose goods came in later. */
export function StockPanel({ lifecycle, busy, run, branch }: PanelProps & { branch: BranchScope }) {
  const { id } = lifecycle.draft;
  const reservation = useReservation(branch, id);
  const { rows, choice, selected } = reservation;
  if (rows.length === 0) return null;
  const isNothing = choice === 'do_not_reserve' || (choice === 'select_items' && selected.length === 0);
  return (
    <Panel title="Reserve stock" startsOpen={false}>
      <ReservationChoices {...reservation} />
      <KitButton
        tone="secondary"
        label="Reserve stock"
        busy={busy === 'reserve'}
        disabled={busy !== null || isNothing}
        onPress={() => run('reserve', async () => [await putAside(branch, id, reservation)])}
      />
    </Panel>
  );
}
