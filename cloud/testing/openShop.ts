import { randomUUID } from 'node:crypto';
import type { SupabaseClient } from '@supabase/supabase-js';
import type { TestCloud } from '@/cloud/testing/testCloud';

export interface Shop {
  device: SupabaseClient;
  business: string;
  branch: string;
  user: string;
}

/** An owner who signed up and created a workspace, as the app does it. */
export async function openShop(cloud: TestCloud, name = 'Kapihan', vertical = 'cafe'): Promise<Shop> {
  const device = cloud.device();
  const email = `${randomUUID()}@example.com`;
  const { data, error } = await device.auth.signUp({ email, password: 'kape2024' });
  if (error) throw error;
  const shop = { device, business: randomUUID(), branch: randomUUID(), user: data.user?.id ?? '' };
  await device
    .rpc('ortano_create_owner_workspace_v4', {
      p_business_id: shop.business,
      p_branch_id: shop.branch,
      p_user_id: randomUUID(),
      p_business_name: name,
      p_branch_name: name,
      p_business_vertical: vertical,
      p_vertical_settings: {},
      p_currency: 'PHP',
      p_timezone: 'Asia/Manila',
      p_full_name: name,
    })
    .throwOnError();
  return shop;
}

/** Somebody with a role in that branch. */
export async function hire(cloud: TestCloud, shop: Shop, role: string): Promise<Shop> {
  const device = cloud.device();
  const { data } = await device.auth.signUp({ email: `${randomUUID()}@example.com`, password: 'kape2024' });
  const user = data.user?.id ?? '';
  await cloud.sql(
    `insert into public.korvel_users (auth_user_id, business_id, branch_id, role_id)
     values ('${user}', '${shop.business}', '${shop.branch}', '${role}')`,
  );
  return { ...shop, device, user };
}
