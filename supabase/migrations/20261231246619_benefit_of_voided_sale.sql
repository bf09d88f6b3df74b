-- A sale that was rung up wrong is voided and begun anew: who had used a benefit of their membership for it has that again, as they
-- have their points. It was used up for the month.
create function korvel.returns_rewards(p_sale public.korvel_transactions, p_reward_type text) returns boolean
language sql stable set search_path = '' as $$
  select (p_sale.status = 'voided' or p_sale.status = 'refunded' and p_reward_type in ('discount', 'cash'))
    and not korvel.is_doubted(p_sale.business_id, p_sale.local_id)
$$;

create or replace function korvel.give_points_back(p_sale public.korvel_transactions) returns void
language sql security definer set search_path = '' as $$
  insert into public.korvel_loyalty_entries (
    id, business_id, branch_id, customer_id, program_id, source_loyalty_id, action, points_delta, reason, created_at
  )
  select md5('voided ' || spent.id)::uuid, spent.business_id, spent.branch_id, spent.customer_id, spent.program_id,
    spent.id, 'reversed', -spent.points_delta,
    case p_sale.status when 'voided' then 'Voided ' else 'Refunded ' end || coalesce(p_sale.receipt_number, 'sale'), now()
  from public.korvel_reward_claims claim
  join public.korvel_loyalty_entries spent on spent.business_id = claim.business_id and spent.id = claim.id
  where claim.business_id = p_sale.business_id and claim.status = 'redeemed'
    and claim.snapshot #>> '{posClaim,transactionId}' in (p_sale.idempotency_key, p_sale.local_id)
    and korvel.returns_rewards(p_sale, claim.reward_type)
  on conflict do nothing
$$;

-- Months and years go by the calendar of the Philippines.
create or replace function korvel.uses_of(p_card public.korvel_customer_program_enrollments, p_item_id text, p_unit text)
returns boolean language sql stable set search_path = '' as $$
  select exists (
    select from public.korvel_reward_claims claim
    where business_id = p_card.business_id and enrollment_id = p_card.id and item_id = p_item_id
      and (status = 'redeemed' or korvel.is_open(claim))
      and (p_unit is null or date_trunc(p_unit, created_at at time zone 'Asia/Manila')
        = date_trunc(p_unit, now() at time zone 'Asia/Manila'))
      and not exists (
        select from public.korvel_transactions sale
        where sale.business_id = claim.business_id and sale.branch_id = claim.branch_id
          and claim.snapshot #>> '{posClaim,transactionId}' in (sale.idempotency_key, sale.local_id)
          and korvel.returns_rewards(sale, claim.reward_type)
      )
  )
$$;
