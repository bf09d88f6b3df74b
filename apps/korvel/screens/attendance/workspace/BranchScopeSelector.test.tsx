import { act, render, screen } from '@testing-library/react-native';
import { branchService } from '@/apps/korvel/services/workspace/branchService';
import { saveBusinessProfile } from '@/apps/korvel/services/workspace/businessProfile';
import { WORKSPACE_ALL_BRANCHES, WorkspaceBranchScopeSelector } from './BranchScopeSelector';

const mockSession: { role?: string } = {};
jest.mock('@/apps/korvel/components/session/KorvelAccessProvider', () => ({
  useVerifiedKorvelSession: () => mockSession,
}));
afterEach(() => delete mockSession.role);

const branch = (id: string, status = 'active') => ({
  id,
  branchName: `Branch ${id}`,
  isPrimary: id === 'main',
  status,
  businessVertical: 'cafe' as const,
  activeUserCount: 0,
});

async function show(input: { domains: ['sales'] | ['sales', 'payroll']; all?: boolean }) {
  await branchService.seedCachedBranches('b', [
    branch('main'),
    branch('north'),
    branch('south'),
    branch('old', 'closed'),
  ]);
  const grants = { north: { sales: true, payroll: true }, south: { sales: true }, old: { sales: true } };
  await saveBusinessProfile({ businessId: 'b', workspaceMainVisibility: { main: grants } });
  const chosen = jest.fn();
  const visible = jest.fn();
  const screenOf = (selected: string) => (
    <WorkspaceBranchScopeSelector
      businessId="b"
      viewerBranchId="main"
      selectedBranchId={selected}
      domains={input.domains}
      includeAll={input.all}
      defaultToAll={input.all}
      onSelect={chosen}
      onVisibleBranchesChange={(branches) => visible(branches.map(({ id }) => id))}
    />
  );
  const view = render(screenOf(''));
  await act(async () => {});
  await act(async () => view.rerender(screenOf(chosen.mock.lastCall?.[0])));
  return { chosen: () => chosen.mock.calls.flat(), visible: () => visible.mock.lastCall?.[0] };
}

test('offers the branches that this one may see in all that the screen shows', async () => {
  const { chosen, visible } = await show({ domains: ['sales', 'payroll'] });
  expect(visible()).toEqual(['main', 'north']);
  expect(chosen()).toEqual(['main']);
  expect(screen.getByLabelText('Choose branch to view')).toHaveAccessibilityValue({ text: 'Branch main' });
});

test('starts with all branches where the screen wants that', async () => {
  const { chosen, visible } = await show({ domains: ['sales'], all: true });
  expect(visible()).toEqual(['main', 'north', 'south']);
  expect(chosen()).toEqual([WORKSPACE_ALL_BRANCHES]);
});

test('an owner chooses among all open branches, whatever she shows to their staff', async () => {
  mockSession.role = 'owner';
  const { visible } = await show({ domains: ['sales', 'payroll'] });
  expect(visible()).toEqual(['main', 'north', 'south']);
});
