-- A device that joined a shop of five years read all that had ever happened, the oldest first, and had nothing to sell until
-- then. Now it gets first what the till works with, then what balances are made of, and last the history: the newest of it at
-- once, and the rest while people already sell there.
--
-- Otherwise the few records that a till needs are looked for among all of the history. Its condition stands below as well.
create index changes_needed_first on korvel.changes (business_id, dataset, version) where table_name <> all (array[
  'korvel_credit_transactions', 'korvel_loyalty_entries', 'korvel_remittance_parts', 'korvel_transactions',
  'korvel_sale_refunds', 'korvel_payment_intents', 'korvel_cash_shifts', 'korvel_drawer_deductions',
  'korvel_drawer_collections', 'korvel_remittances', 'korvel_attendance_entries', 'korvel_customer_events',
  'korvel_operational_orders', 'korvel_preparation_tickets', 'korvel_consumption_events'
]);

create function korvel.changes_before(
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
    'korvel_customer_events', 'korvel_operational_orders', 'korvel_preparation_tickets', 'korvel_consumption_events'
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
grant execute on function korvel.changes_before to authenticated;

-- `p_after` is where the last page has ended: its place, and the version of its last record.
create or replace function public.business_module_bootstrap_snapshot(
  p_business_id uuid, p_branch_id uuid, p_module text, p_dataset text, p_after text default '', p_limit integer default 500
) returns jsonb language plpgsql stable set search_path = '' as $$
declare
  newest constant bigint := 9223372036854775807;
  place integer := case when p_after like '%:%' then split_part(p_after, ':', 1)::integer else 0 end;
  before bigint := case when p_after like '%:%' then split_part(p_after, ':', 2)::bigint else newest end;
  records jsonb;
  newest_here bigint;
  reached bigint;
begin
  with page as materialized (
    select * from korvel.changes_before(
      p_business_id, p_branch_id, p_dataset, place, before, least(greatest(p_limit, 1), 1000)
    )
  ), found as (
    select tables.table_name, read.id, read.record
    from (select table_name, array_agg(entity_id) as ids from page group by 1) tables
    cross join lateral korvel.read_records(tables.table_name, tables.ids) read
  ), weighed as (
    select page.table_name, page.entity_id, page.version, found.record, sum(octet_length(found.record::text)) over (
      order by page.version desc rows between unbounded preceding and 1 preceding
    ) as above
    from page left join found on found.table_name = page.table_name and found.id = page.entity_id
  )
  select coalesce(jsonb_agg(
      jsonb_build_object('table', table_name, 'entityId', entity_id, 'record', record) order by version desc
    ) filter (where record is not null), '[]'), max(version), min(version)
  into records, newest_here, reached from weighed where coalesce(above, 0) < 2000000;

  before := coalesce(reached, 0);
  while place <= 2 and not exists (
    select from korvel.changes_before(p_business_id, p_branch_id, p_dataset, place, before, 1)
  ) loop
    place := place + 1;
    before := newest;
  end loop;
  return jsonb_build_object(
    'records', records, 'snapshotVersion', newest_here, 'nextCursor', place || ':' || before,
    'hasMore', place <= 2,
    -- What is left is history older than what was given.
    'canWait', place = 2 and before < newest
  );
end
$$;
