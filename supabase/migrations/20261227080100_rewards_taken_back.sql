-- Two tills that are apart may each take back a part of one sale. Points are earned by full steps, so that what each of them took
-- back was right by itself and wrong together: now each says of which amount it is, and the cloud leaves what all of it leaves.
create function korvel.points_for(p_amount numeric, p_rule jsonb) returns numeric
language sql immutable set search_path = '' as $$
  select coalesce(
    floor(greatest(0, p_amount) / nullif((p_rule ->> 'spendAmount')::numeric, 0)) * (p_rule ->> 'points')::numeric, 0
  )
$$;

create or replace function korvel.take_points_back_once() returns trigger
language plpgsql security definer set search_path = '' as $$
declare
  total constant numeric := (new.metadata ->> 'saleTotal')::numeric;
  rule constant jsonb := new.rule_snapshot -> 'earnRule';
  earned boolean;
  held numeric;
  paid_back numeric;
begin
  perform korvel.hold_returns(new.business_id, new.transaction_id);
  select coalesce(bool_or(action = 'earned'), false), coalesce(sum(points_delta), 0),
    coalesce(sum(points_value) filter (where action = 'reversed' and metadata ? 'saleTotal'), 0)
  into earned, held, paid_back from public.korvel_loyalty_entries
  where business_id = new.business_id and customer_id = new.customer_id and program_id is not distinct from new.program_id
    and transaction_id = new.transaction_id and id <> new.id;
  if total is not null and rule is not null and new.program_id is null then
    -- What the till has earned for the sale may still be on its way.
    held := held + case when earned then 0 else korvel.points_for(total, rule) end;
    new.points_delta := least(0, korvel.points_for(total - paid_back - new.points_value, rule) - held);
  elsif earned then
    new.points_delta := greatest(new.points_delta, -greatest(0, held));
  end if;
  return new;
end
$$;
drop trigger take_points_back_once on public.korvel_loyalty_entries;
create trigger take_points_back_once before insert on public.korvel_loyalty_entries
  for each row when (new.action = 'reversed' and new.transaction_id is not null and new.points_delta <= 0)
  execute function korvel.take_points_back_once();

-- The stamps of a sale go once nothing of it is left. The till that takes it back may not have heard of them, and the one that
-- gave them may tell of them later: whichever comes last, the cloud takes them back, under the id that a device gives to that.
create function korvel.reversal_id(p_entry public.korvel_loyalty_entries) returns uuid
language sql immutable set search_path = '' as $$
  select encode(
    set_byte(set_byte(hash, 6, get_byte(hash, 6) & 15 | 128), 8, get_byte(hash, 8) & 63 | 128), 'hex'
  )::uuid
  from (
    select substr(sha256(convert_to(
      concat_ws(E'\n', 'loyalty entry', p_entry.customer_id, 'reversed', p_entry.id), 'UTF8'
    )), 1, 16) as hash
  ) named
$$;

create function korvel.take_stamps_back(p_business_id uuid, p_branch_id uuid, p_sale text, p_customer_id uuid) returns void
language sql security definer set search_path = '' as $$
  insert into public.korvel_loyalty_entries (
    id, business_id, branch_id, customer_id, program_id, transaction_id, source_loyalty_id, action, points_delta, reason,
    created_at
  )
  select korvel.reversal_id(stamped), business_id, branch_id, customer_id, program_id, transaction_id, id, 'reversed',
    -points_delta, 'Taken back', now()
  from public.korvel_loyalty_entries stamped
  where business_id = p_business_id and branch_id = p_branch_id and customer_id = p_customer_id
    and transaction_id = p_sale and action = 'earned' and program_id is not null
  on conflict do nothing
$$;

create function korvel.take_stamps_of_sale_back() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  perform korvel.take_stamps_back(new.business_id, new.branch_id, new.local_id, korvel.uuid_or_null(new.customer_id));
  return null;
end
$$;
create trigger take_stamps_back after update on public.korvel_transactions
  for each row when (new.status in ('voided', 'refunded') and old.status <> new.status)
  execute function korvel.take_stamps_of_sale_back();

create function korvel.take_late_stamps_back() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  if exists (
    select from public.korvel_transactions
    where business_id = new.business_id and branch_id = new.branch_id and local_id = new.transaction_id
      and status in ('voided', 'refunded')
  ) then
    perform korvel.take_stamps_back(new.business_id, new.branch_id, new.transaction_id, new.customer_id);
  end if;
  return null;
end
$$;
create trigger take_late_stamps_back after insert on public.korvel_loyalty_entries
  for each row when (new.action = 'earned' and new.program_id is not null and new.transaction_id is not null)
  execute function korvel.take_late_stamps_back();
