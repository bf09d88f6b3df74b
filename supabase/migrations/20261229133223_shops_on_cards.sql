-- A customer's card, and the page where they join, bear the shop's own logo.

create or replace function public.korvel_public_loyalty_lookup(p_public_token uuid) returns jsonb
language sql stable security definer set search_path = '' as $$
  select jsonb_build_object(
    'business_name', business.business_name, 'business_vertical', business.business_vertical,
    'logo_url', business.settings #>> '{receiptProfile,logoUrl}',
    'public_label', korvel.public_label(customer.customer_name),
    'customer_kind', customer.customer_kind,
    'points_balance', greatest(0, korvel.points_of(pass.business_id, customer.id)),
    'available_to_claim', greatest(0, korvel.free_points(pass.business_id, customer.id)),
    'updated_at', now(),
    'rewards', (
      select coalesce(jsonb_agg(jsonb_build_object(
        'id', reward.id, 'reward_type', reward_type, 'reward_name', reward_name, 'description', description,
        'points_cost', points_cost, 'cash_value', cash_value, 'reference_label', reference_label,
        'claimable', points_cost <= korvel.free_points(pass.business_id, customer.id)
      ) order by points_cost, reward_name), '[]')
      from public.korvel_loyalty_rewards reward
      where reward.business_id = pass.business_id and reward.status = 'active'
        and (reward.branch_id is null or reward.branch_id = pass.branch_id)
    ),
    'claims', korvel.public_claims(pass.business_id, customer.id, null)
  )
  from korvel.pass_of(p_public_token) pass
  join public.korvel_customers customer on customer.business_id = pass.business_id and customer.id = pass.customer_id
  join public.korvel_businesses business on business.id = pass.business_id
$$;

create or replace function public.korvel_public_reward_registration_lookup(p_public_token uuid) returns jsonb
language sql stable security definer set search_path = '' as $$
  select jsonb_build_object(
    'businessName', business.business_name, 'businessVertical', business.business_vertical,
    'logoUrl', business.settings #>> '{receiptProfile,logoUrl}',
    'programs', (
      select coalesce(jsonb_agg(jsonb_build_object(
        'id', id, 'kind', program_type, 'name', program_name, 'configuration', configuration
      ) order by program_type), '[]') from korvel.open_programs(portal)
    )
  )
  from korvel.portal_of(p_public_token) portal
  join public.korvel_businesses business on business.id = portal.business_id
$$;
