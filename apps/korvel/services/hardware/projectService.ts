import { type Project, projects } from '@/apps/korvel/offline/hardware/projectRecords';
import type { BranchScope } from '@/apps/korvel/offline/store/storeRegistry';
import { requireRight } from '@/apps/korvel/services/session/rights/requireRight';
import { UserActionError } from '@/apps/korvel/services/support/userFacingErrors';
import { namedUuid } from '@/platform/values/namedUuid';
import { searchForm } from '@/platform/values/searchForm';

const MOST_FOUND = 5;

const idOf = (branchId: string, name: string) => namedUuid('project', branchId, name.trim().toLowerCase());

export const projectService = {
  /** The branch's last projects, or those that a text names, by their own name or their customer's: exactly so first. */
  async find({ businessId, branchId }: BranchScope, text: string): Promise<Project[]> {
    const named = await projects.get({ businessId }, idOf(branchId, text));
    const found = await projects.find(
      { businessId, branchId },
      {
        where: "status = 'active'",
        search: searchForm(text),
        order: 'updated_at DESC',
        limit: MOST_FOUND,
      },
    );
    const others = found.filter(({ id }) => id !== named?.id);
    return (named?.status === 'active' ? [named, ...others] : others).slice(0, MOST_FOUND);
  },

  /** The one of that name where there is one: tills that add it apart from each other add the same. */
  async create({
    businessId,
    branchId,
    ...input
  }: BranchScope & Pick<Project, 'name' | 'customerId' | 'customerName'>): Promise<Project> {
    await requireRight('pos.use');
    const name = input.name.trim();
    if (!name) throw new UserActionError('Enter a project name.');
    const id = idOf(branchId, name);
    const known = await projects.get({ businessId }, id);
    if (known?.status === 'active') return known;
    const createdAt = known?.createdAt ?? new Date().toISOString();
    const project: Project = {
      ...input,
      businessId,
      branchId,
      id,
      name,
      status: 'active',
      createdAt,
      updatedAt: '',
    };
    const [saved = project] = await projects.save([project]);
    return saved;
  },
};
