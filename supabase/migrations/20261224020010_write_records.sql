-- How devices write their records, whatever the table: in batches, and of a record that exists only what was changed, so
-- that a change made on an old copy keeps what others have changed since.

-- Holds the records for this transaction, in an order that is the same for everybody, and answers which exist: those too
-- that the caller may not see, because a change of such a record is refused and not taken for a new one.
create function korvel.hold_records(p_table text, p_ids uuid[]) returns uuid[]
language plpgsql security definer set search_path = '' as $$
declare
  known uuid[];
begin
  if not exists (select from korvel.synced_tables where table_name = p_table) then
    raise exception 'Devices write no records to "%".', p_table using errcode = '42501';
  end if;
  execute format(
    'select array_agg(id) from (select id from public.%I where id = any($1) order by id for no key update) held', p_table
  ) into known using p_ids;
  return coalesce(known, '{}');
end
$$;

-- Policies pass over what somebody may not change, without a word: a device would take it for done.
create function korvel.require_all(p_reached integer, p_ids uuid[]) returns void
language plpgsql immutable set search_path = '' as $$
begin
  if p_reached < cardinality(p_ids) then
    raise exception 'You may not change these records.' using errcode = '42501';
  end if;
end
$$;

-- A record is {"id": …, "changes": {column: value, …}} or {"id": …, "removed": true}.
-- `p_epochs` says after which reset of each branch the records were made.
create function public.korvel_write_records(
  p_business_id uuid, p_table text, p_records jsonb, p_epochs jsonb default '{}'
) returns void language plpgsql set search_path = '' as $$
declare
  ids constant uuid[] := array(select id from jsonb_to_recordset(p_records) r(id uuid));
  kept constant uuid[] := array(
    select id from jsonb_to_recordset(p_records) r(id uuid, removed boolean) where removed is not true
  );
  given constant text := format(
    'jsonb_to_recordset($1) r(id uuid, changes jsonb) cross join jsonb_populate_record(null::public.%I, r.changes) new',
    p_table
  );
  business text;
  known uuid[];
  removed uuid[];
  changed uuid[];
  added uuid[];
  unknown_column text;
  is_same text;
  assignments text;
  columns text;
  new_values text;
  reached integer;
begin
  if (select count(distinct id) <> count(*) from unnest(ids) id) then
    raise exception 'A record needs an id, and stands in an upload once.' using errcode = '22023';
  end if;
  perform korvel.require_epoch(p_business_id, branch.key::uuid, branch.value::bigint)
  from jsonb_each_text(p_epochs) branch order by branch.key;
  known := korvel.hold_records(p_table, ids);
  select business_column into business from korvel.synced_tables where table_name = p_table;

  with named as (
    select distinct name from jsonb_to_recordset(p_records) r(changes jsonb), jsonb_object_keys(changes) name
    where name not in ('id', business)
  ), described as (
    select name, a.attname is null as is_unknown, coalesce(pg_get_expr(d.adbin, d.adrelid), 'null') as otherwise,
      format(case name when 'updated_at' then 'least(new.%I, now())' else 'new.%I' end, name) as value
    from named
    left join pg_attribute a on a.attrelid = format('public.%I', p_table)::regclass and a.attname = name
      and a.attnum > 0 and not a.attisdropped and a.attgenerated = ''
    left join pg_attrdef d on d.adrelid = a.attrelid and d.adnum = a.attnum
  )
  select
    min(name) filter (where is_unknown),
    string_agg(format(' and (t.%1$I is not distinct from new.%1$I or not r.changes ? %1$L)', name), '')
      filter (where name <> 'updated_at'),
    string_agg(format('%1$I = case when r.changes ? %1$L then %2$s else t.%1$I end', name, value), ', '),
    string_agg(format(', %I', name), ''),
    string_agg(format(', case when r.changes ? %L then %s else %s end', name, value, otherwise), '')
  into unknown_column, is_same, assignments, columns, new_values
  from described;
  if unknown_column is not null then
    raise exception 'Devices write no column "%" of "%".', unknown_column, p_table using errcode = '42703';
  end if;

  removed := array(select unnest(known) except select unnest(kept));
  if removed <> '{}' then
    execute format('delete from public.%I where id = any($1) and %I = $2', p_table, business)
      using removed, p_business_id;
    get diagnostics reached = row_count;
    perform korvel.require_all(reached, removed);
  end if;

  known := array(select unnest(known) intersect select unnest(kept));
  if known <> '{}' then
    -- What already is as it was sent is left alone: an upload that is repeated tells nobody of a change, and needs no
    -- right to one.
    execute format(
      'select count(*), array_agg(t.id) filter (where not (true%s)) from %s join public.%I t on t.id = r.id
       where t.id = any($2) and t.%I = $3', is_same, given, p_table, business
    ) into reached, changed using p_records, known, p_business_id;
    perform korvel.require_all(reached, known);
    if changed <> '{}' then
      execute format(
        'update public.%I t set %s from %s where t.id = r.id and t.id = any($2)', p_table, assignments, given
      ) using p_records, changed;
      get diagnostics reached = row_count;
      perform korvel.require_all(reached, changed);
    end if;
  end if;

  added := array(select unnest(kept) except select unnest(known));
  if added <> '{}' then
    execute format(
      'insert into public.%I (id%s%s) select r.id%s%s from %s where r.id = any($2) order by r.id
       on conflict (id) do nothing',
      p_table, case when business <> 'id' then format(', %I', business) end, columns,
      case when business <> 'id' then ', $3' end, new_values, given
    ) using p_records, added, p_business_id;
    get diagnostics reached = row_count;
    -- The same upload was still under way when it was sent again: now its records are there.
    if reached < cardinality(added) then
      perform public.korvel_write_records(p_business_id, p_table, p_records);
    end if;
  end if;
end
$$;

grant execute on function korvel.hold_records, korvel.require_all, public.korvel_write_records to authenticated;
