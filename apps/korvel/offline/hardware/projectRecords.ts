import type { BusinessRecord } from '@/apps/korvel/offline/store/businessRecord';
import { declareRecords } from '@/apps/korvel/offline/store/recordKinds';
import { readers } from '@/apps/korvel/offline/sync/readers';
import { searchForm } from '@/platform/values/searchForm';

/** A building job that a customer buys for. */
export interface Project extends BusinessRecord {
  branchId: string;
  name: string;
  customerId?: string;
  customerName?: string;
  notes?: string;
  status: 'active' | 'archived';
  createdAt: string;
}

const textOf = (value: unknown) => (value ? String(value) : undefined);

export const projects = declareRecords<Project>({
  name: 'projects',
  domains: ['projects'],
  columns: {
    status: ({ status }) => status,
    search: ({ name, customerName = '' }) => searchForm(`${name} ${customerName}`),
  },
  indexes: ['branch_id, status, updated_at, search'],
  access: { ...readers.hardware, add: ['pos.use'], change: ['pos.use'], remove: [], shares: 'sales' },
  cloud: {
    table: 'korvel_projects',
    toRow: (project) => ({
      branch_id: project.branchId,
      name: project.name,
      customer_id: project.customerId ?? null,
      customer_name: project.customerName ?? null,
      notes: project.notes ?? null,
      status: project.status,
      created_at: project.createdAt,
      updated_at: project.updatedAt,
    }),
    fromRow: (row) => ({
      id: String(row.id),
      businessId: String(row.business_id),
      branchId: String(row.branch_id),
      name: String(row.name),
      customerId: textOf(row.customer_id),
      customerName: textOf(row.customer_name),
      notes: textOf(row.notes),
      status: row.status === 'archived' ? 'archived' : 'active',
      createdAt: String(row.created_at),
      updatedAt: String(row.updated_at),
    }),
  },
});
