import { type Project, projects } from '@/apps/korvel/offline/hardware/projects';
import { UserActionError } from '@/apps/korvel/services/support/userFacingErrors';
import { namedUuid } from '@/platform/namedUuid';

interface Branch {
  businessId: string;
  branchId: string;
}

export const projectService = {
  /** The branch's projects, the last ones first. */
  list: ({ businessId, branchId }: Branch): Promise<Project[]> =>
    projects.find({ businessId, branchId }, { where: "status = 'active'", order: 'updated_at DESC' }),

  /** The one of that name where there is one: tills that add it apart from each other add the same. */
  async create({
    businessId,
    branchId,
    ...input
  }: Branch & Pick<Project, 'name' | 'customerId' | 'customerName'>): Promise<Project> {
    const name = input.name.trim();
    if (!name) throw new UserActionError('Enter a project name.');
    const id = namedUuid('project', branchId, name.toLowerCase());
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
