-- Whoever books visits gets numbers for them. A doctor books visits, and sells nothing: that phone counted from 1 by itself, and
-- each visit that it booked had another patient's number.
create or replace function public.korvel_take_order_numbers(p_branch_id uuid, p_device_id text, p_held integer[]) returns integer[]
language plpgsql security definer set search_path = '' as $$
declare
  own integer[];
  latest integer;
begin
  perform korvel.need(p_branch_id, 'pos.use', 'appointments.manage');
  perform pg_advisory_xact_lock(hashtextextended('order numbers of ' || p_branch_id, 0));
  update korvel.order_numbers set device_id = null
  where branch_id = p_branch_id and (device_id = p_device_id or taken_at < now() - interval '60 days');
  own := array(
    select stretch from unnest(p_held[:2]) stretch where stretch between 0 and 48 and stretch not in (
      select taken.stretch from korvel.order_numbers taken where branch_id = p_branch_id and device_id is not null
    )
  );
  latest := coalesce(
    (select stretch from korvel.order_numbers where branch_id = p_branch_id order by taken_at desc limit 1),
    (select max(stretch) from unnest(own) stretch), 48
  );
  own := own || array(
    select free.stretch from generate_series(0, 48) free (stretch)
    left join korvel.order_numbers known on known.branch_id = p_branch_id and known.stretch = free.stretch
    where free.stretch <> all (own) and known.device_id is null
    -- A shop that has counted by itself until today goes on from there.
    order by known.taken_at nulls first, (free.stretch - latest + 48) % 49 limit 2 - cardinality(own)
  );
  insert into korvel.order_numbers (business_id, branch_id, stretch, device_id)
  select business_id, id, stretch, left(p_device_id, 100)
  from public.korvel_branches cross join unnest(own) stretch where id = p_branch_id
  on conflict (branch_id, stretch) do update set device_id = excluded.device_id, taken_at = excluded.taken_at;
  return own;
end
$$;
