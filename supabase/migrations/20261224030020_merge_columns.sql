-- An order's lines stand in one column: the kitchen marks one as ready while a waiter adds another.

create or replace function korvel.merge_field(p_base jsonb, p_mine jsonb, p_theirs jsonb) returns jsonb
language plpgsql immutable set search_path = '' as $$
begin
  return case
    when p_mine is not distinct from p_base then p_theirs
    when p_theirs is not distinct from p_base then p_mine
    when jsonb_typeof(p_mine) = 'object' and jsonb_typeof(p_theirs) = 'object'
      and coalesce(jsonb_typeof(p_base), 'object') = 'object' then korvel.merge_fields(p_base, p_mine, p_theirs)
    when korvel.is_list_of_items(p_mine) and korvel.is_list_of_items(p_theirs)
      and coalesce(korvel.is_list_of_items(p_base), true) then korvel.merge_items(p_base, p_mine, p_theirs)
    else p_mine
  end;
end
$$;

-- A device whose connection broke asks which of its changes have arrived: one that is made again would undo what others
-- have done since. A record's last changes are enough for that, and those of the last weeks.
create table korvel.taken_writes (
  record_id uuid primary key,
  business_id uuid not null references public.korvel_businesses on delete cascade,
  written_at text[] not null,
  taken_at timestamptz not null default now()
);
create index on korvel.taken_writes (taken_at);
create index on korvel.taken_writes (business_id);
alter table korvel.taken_writes enable row level security;

create function korvel.note_writes(p_business_id uuid, p_records jsonb) returns void
language sql security definer set search_path = '' as $$
  insert into korvel.taken_writes as known (record_id, business_id, written_at)
  select id, p_business_id, array[written_at] from jsonb_to_recordset(p_records) r(id uuid, written_at text)
  where written_at is not null and p_business_id in (select korvel.writable_businesses())
  order by id
  on conflict (record_id) do update set
    written_at = (excluded.written_at || known.written_at)[:10], taken_at = excluded.taken_at
    where known.business_id = excluded.business_id;
  delete from korvel.taken_writes where record_id in (
    select record_id from korvel.taken_writes where taken_at < now() - interval '30 days' limit 100
    for update skip locked
  );
$$;

create function public.korvel_taken_writes(p_business_id uuid, p_ids uuid[]) returns jsonb
language sql stable security definer set search_path = '' as $$
  select coalesce(jsonb_object_agg(record_id, to_jsonb(written_at)), '{}') from korvel.taken_writes
  where record_id = any(p_ids) and business_id = p_business_id
    and business_id in (select korvel.readable_businesses())
$$;
grant execute on function korvel.note_writes, public.korvel_taken_writes to authenticated;

-- A record is {"id": …, "changes": {column: value, …}} or {"id": …, "removed": true}. Its `base` holds what the sender knew
-- of each changed column that is a list or an object: what others have changed inside of it since, stays.
-- `written_at` names the change: the sender may ask later whether it has arrived.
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
    'jsonb_to_recordset($1) r(id uuid, changes jsonb, base jsonb) cross join jsonb_populate_record(null::public.%I, r.changes) new',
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
      format(case name when 'updated_at' then 'least(new.%I, now())' else 'new.%I' end, name) as value,
      a.atttypid = 'jsonb'::regtype as is_mergeable
    from named
    left join pg_attribute a on a.attrelid = format('public.%I', p_table)::regclass and a.attname = name
      and a.attnum > 0 and not a.attisdropped and a.attgenerated = ''
    left join pg_attrdef d on d.adrelid = a.attrelid and d.adnum = a.attnum
  )
  select
    min(name) filter (where is_unknown),
    string_agg(format(' and (t.%1$I is not distinct from new.%1$I or not r.changes ? %1$L)', name), '')
      filter (where name <> 'updated_at'),
    string_agg(format(
      case when is_mergeable
        then '%1$I = case when r.base ? %1$L then korvel.merge_field(r.base -> %1$L, r.changes -> %1$L, t.%1$I)
          when r.changes ? %1$L then %2$s else t.%1$I end'
        else '%1$I = case when r.changes ? %1$L then %2$s else t.%1$I end'
      end, name, value
    ), ', '),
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
  perform korvel.note_writes(p_business_id, p_records);
end
$$;
grant execute on function public.korvel_write_records to authenticated;
