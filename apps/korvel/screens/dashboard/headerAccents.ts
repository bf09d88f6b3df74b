import type { BusinessVerticalId } from '@/apps/korvel/offline/workspace/records';

export interface DashboardHeaderAccent {
  from: string;
  to: string;
  /** Of `ModuleHeaderAccent`. */
  pattern: string;
}

const korvel: DashboardHeaderAccent = { from: '#14B8A6', to: '#0F766E', pattern: 'bubbles' };

export const DASHBOARD_HEADER_ACCENTS: Readonly<Record<BusinessVerticalId, DashboardHeaderAccent>> = {
  retail: korvel,
  cafe: { from: '#D99A2B', to: '#8A5413', pattern: 'cups' },
  resto: { from: '#EF6A5B', to: '#9F2F32', pattern: 'plates' },
  hardware: { from: '#FFE879', to: '#FFD323', pattern: 'tools' },
  fitness: { from: '#8667D6', to: '#4B328D', pattern: 'dumbbells' },
  clinic: { from: '#3B82D0', to: '#18558E', pattern: 'medical' },
  laundry: { from: '#31AFC1', to: '#17677A', pattern: 'laundry' },
  salon: { from: '#EA6AA6', to: '#A61E64', pattern: 'scissors' },
  duvozoz: { from: '#42B96B', to: '#176B3A', pattern: 'leaves' },
  lawfirm: korvel,
};
