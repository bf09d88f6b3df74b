-- Numbers never come back, so nobody takes them for devices that don't exist, or from far ahead.
alter table korvel.paper_numbers add given_to uuid, add given_at timestamptz not null default now();
create index on korvel.paper_numbers (branch_id, given_to, given_at);

create or replace function public.korvel_take_paper_numbers(
  p_branch_id uuid, p_device_id text, p_year integer, p_last integer, p_start integer default 1
) returns integer language plpgsql security definer set search_path = '' as $$
declare
  start integer := p_start;
  dealt integer;
begin
  perform korvel.need(p_branch_id, 'quotations.create');
  perform pg_advisory_xact_lock(hashtextextended('paper numbers of ' || p_branch_id, 0));
  -- A device that knows of none may have lost its answer just now, or, since then, all that it had: with numbers on paper.
  select min(first) into dealt from korvel.paper_numbers
  where branch_id = p_branch_id and year = p_year and device_id = left(p_device_id, 100) and first > coalesce(p_last, 0)
    and (p_last > 0 or given_at > now() - interval '10 minutes');
  if dealt is null then
    -- Whoever may set where they go on may be ahead of their own setting, which is still on its way.
    if p_branch_id not in (select korvel.may('settings.manage', 'store_profile.manage', 'quotations.manage')) then
      select least(p_start, (record ->> 'startNumber')::numeric) into start from public.korvel_numbering_policies
      where branch_id = p_branch_id and id = p_branch_id and jsonb_typeof(record -> 'startNumber') = 'number';
      if not found then
        start := 1;
      end if;
    end if;
    -- A device whose clock is years off numbers by itself, and so does one beyond 500 quotations of one person a day.
    if p_year <> 0 and abs(p_year - extract(year from now() at time zone 'Asia/Manila')) > 1 or (
      select count(*) from korvel.paper_numbers
      where branch_id = p_branch_id and given_to = auth.uid() and given_at > now() - interval '1 day'
    ) >= 25 then
      raise exception 'There are no more numbers for today.' using errcode = '42501';
    end if;
    insert into korvel.paper_numbers (business_id, branch_id, year, first, device_id, given_to)
    select business_id, id, p_year, greatest(least(coalesce(start, 1), 1e8::integer), 1, (
      select max(first) + 20 from korvel.paper_numbers where branch_id = p_branch_id and year = p_year
    )), left(p_device_id, 100), auth.uid()
    from public.korvel_branches where id = p_branch_id
    returning first into dealt;
  end if;
  return dealt;
end
$$;
