-- What somebody wants, gets in steps and pays in steps: open bills, orders for another day, bookings. One record for every trade,
-- whose lists only grow.
select korvel.record_table('korvel_orders', 'sales', '{
  "read": ["pos.use", "transactions.view", "dashboard.view", "reports.view"],
  "add": ["pos.use"], "change": ["pos.use"], "remove": []
}', 'sales');
alter table public.korvel_orders alter column branch_id set not null;
select korvel.grow('korvel_orders', '{
  "lines": "change", "sends": "change", "payments": "change", "releases": "change", "turns": "change", "changes": "change",
  "receipts": "change"
}');

-- Every till and kitchen of the branch reads all open orders at once. One that somebody wrote past the app, without its dishes or
-- their prices, kept all others from the kitchen.
create function korvel.require_order() returns trigger language plpgsql security definer set search_path = '' as $$
begin
  if auth.uid() is not null and (
    jsonb_typeof(new.record) is distinct from 'object'
    or new.record ->> 'createdAt' is null or new.record ->> 'kind' is null or new.record ->> 'number' is null
    or exists (
      select from unnest('{lines,sends,payments,releases,turns,changes,receipts}'::text[]) list
      where korvel.is_list_of_items(new.record -> list) is not true
        or jsonb_path_exists(new.record -> list, 'lax $[*] ? (!(@.seq.type() == "number"))')
    )
    or jsonb_path_exists(new.record, 'lax $.lines[*] ? (
      !(@.quantity.type() == "number") || !(@.unitPrice.type() == "number") || !(@.name.type() == "string")
    )')
    or jsonb_path_exists(new.record, 'lax $.payments[*] ? (!(@.amount.type() == "number") || !(@.tenders.type() == "array"))')
    or jsonb_path_exists(new.record, 'lax $.sends[*] ? (!(@.lineIds.type() == "array"))')
    or jsonb_path_exists(new.record, 'lax $.changes[*] ? (!(@.set.type() == "object"))')
  ) then
    raise exception 'This is no order.' using errcode = '42501';
  end if;
  return new;
end
$$;
create trigger a_whole_record before insert or update on public.korvel_orders
  for each row execute function korvel.require_order();

-- A device that joins gets closed orders with the history, as it did with the bills of before.
drop index korvel.changes_needed_first;
create index changes_needed_first on korvel.changes (business_id, dataset, version) where table_name <> all (array[
  'korvel_credit_transactions', 'korvel_loyalty_entries', 'korvel_remittance_parts', 'korvel_transactions',
  'korvel_sale_refunds', 'korvel_payment_intents', 'korvel_cash_shifts', 'korvel_drawer_deductions',
  'korvel_drawer_collections', 'korvel_remittances', 'korvel_attendance_entries', 'korvel_customer_events', 'korvel_orders'
]);

create or replace function korvel.changes_before(
  p_business_id uuid, p_branch_id uuid, p_dataset text, p_place integer, p_before bigint, p_limit integer
) returns setof korvel.changes language plpgsql stable set search_path = '' as $$
declare
  -- Without all of them nobody knows what a customer owes, or has collected.
  balances constant text[] := array[
    'korvel_credit_transactions', 'korvel_loyalty_entries', 'korvel_remittance_parts'
  ];
  -- A hand-over comes before the cash that it took: no drawer seems to hold it again.
  history constant text[] := array[
    'korvel_transactions', 'korvel_sale_refunds', 'korvel_payment_intents', 'korvel_cash_shifts',
    'korvel_drawer_deductions', 'korvel_drawer_collections', 'korvel_remittances', 'korvel_attendance_entries',
    'korvel_customer_events', 'korvel_orders'
  ];
begin
  -- The tables have to be in the text: the index is for those.
  return query execute format(
    'select * from korvel.changes
     where business_id = $1 and dataset = $2 and version < $3 and (branch_id is null or branch_id = $4)
       and operation <> ''DELETE'' and table_name %s (%L::text[])
     order by version desc limit $5',
    case p_place when 0 then '<> all' else '= any' end,
    case p_place when 0 then balances || history when 1 then balances else history end
  ) using p_business_id, p_dataset, p_before, p_branch_id::text, p_limit;
end
$$;
