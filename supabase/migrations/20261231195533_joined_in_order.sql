-- Goods came to a device that joins by their last change. Each thousand of them then touched all of every index there: 20,000 took
-- a minute to store that the line had brought in eight seconds. What has to be there first comes in the order of its ids now, a
-- table at a time; balances and history as before, the newest first.

drop index korvel.changes_needed_first;
create index changes_needed_first on korvel.changes (
  business_id, dataset, table_name collate "C", (coalesce(local_id || ' ', '') || entity_id::text) collate "C"
) where table_name <> all (array[
  'korvel_credit_transactions', 'korvel_loyalty_entries', 'korvel_remittance_parts', 'korvel_transactions',
  'korvel_sale_refunds', 'korvel_payment_intents', 'korvel_cash_shifts', 'korvel_drawer_deductions',
  'korvel_drawer_collections', 'korvel_remittances', 'korvel_attendance_entries', 'korvel_customer_events', 'korvel_orders'
]);

drop function korvel.changes_before;

-- `p_after` is where the page before has ended, as `reached` tells it: empty for the first. A device that began with a version
-- for its place among what is needed first begins anew there, since digits come before all names of tables.
create function korvel.page_of_joining(
  p_business_id uuid, p_branch_id uuid, p_dataset text, p_place integer, p_after text, p_limit integer
) returns table (change korvel.changes, reached text) language plpgsql stable set search_path = '' as $$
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
  record_id constant text := '(coalesce(local_id || '' '', '''') || entity_id::text) collate "C"';
begin
  -- The tables have to be in the text: the index is for those.
  if p_place = 0 then
    return query execute format(
      'select c, table_name || '' '' || %1$s from korvel.changes c
       where business_id = $1 and dataset = $2 and (branch_id is null or branch_id = $3)
         and (table_name collate "C", %1$s) > ($4, $5) and operation <> ''DELETE'' and table_name <> all (%2$L::text[])
       order by table_name collate "C", %1$s limit $6',
      record_id, balances || history
    ) using p_business_id, p_dataset, p_branch_id::text, split_part(p_after, ' ', 1),
      substr(p_after, strpos(p_after, ' ') + 1), p_limit;
  else
    return query execute format(
      'select c, version::text from korvel.changes c
       where business_id = $1 and dataset = $2 and (branch_id is null or branch_id = $3)
         and version < $4 and operation <> ''DELETE'' and table_name = any (%L::text[])
       order by version desc limit $5',
      case p_place when 1 then balances else history end
    ) using p_business_id, p_dataset, p_branch_id::text,
      coalesce(nullif(p_after, '')::bigint, 9223372036854775807), p_limit;
  end if;
end
$$;
grant execute on function korvel.page_of_joining to authenticated;

-- `p_after` is where the last page has ended: its place, and the last record there.
create or replace function public.business_module_bootstrap_snapshot(
  p_business_id uuid, p_branch_id uuid, p_module text, p_dataset text, p_after text default '', p_limit integer default 500
) returns jsonb language plpgsql stable set search_path = '' as $$
declare
  place integer := case when p_after like '%:%' then split_part(p_after, ':', 1)::integer else 0 end;
  after text := substr(p_after, strpos(p_after, ':') + 1);
  records jsonb;
  newest_here bigint;
  last_here text;
begin
  with page as materialized (
    select (change).*, reached, number from korvel.page_of_joining(
      p_business_id, p_branch_id, p_dataset, place, after, least(greatest(p_limit, 1), 1000)
    ) with ordinality as page (change, reached, number)
  ), found as (
    select tables.table_name, read.id, read.record
    from (select table_name, array_agg(entity_id) as ids from page group by 1) tables
    cross join lateral korvel.read_records(p_business_id, tables.table_name, tables.ids) read
  ), weighed as (
    select page.*, found.record, sum(octet_length(found.record::text)) over (
      order by page.number rows between unbounded preceding and 1 preceding
    ) as above
    from page left join found on found.table_name = page.table_name and found.id = page.entity_id
  )
  select coalesce(jsonb_agg(
      jsonb_build_object('table', table_name, 'entityId', entity_id, 'record', record) order by number
    ) filter (where record is not null), '[]'), max(version), (array_agg(reached order by number desc))[1]
  into records, newest_here, last_here from weighed where coalesce(above, 0) < 2000000;

  after := last_here;
  while place <= 2 and (after is null or not exists (
    select from korvel.page_of_joining(p_business_id, p_branch_id, p_dataset, place, after, 1)
  )) loop
    place := place + 1;
    after := '';
  end loop;
  return jsonb_build_object(
    'records', records, 'snapshotVersion', newest_here, 'nextCursor', place || ':' || after,
    'hasMore', place <= 2,
    -- What is left is history older than what was given.
    'canWait', place = 2 and after <> ''
  );
end
$$;
