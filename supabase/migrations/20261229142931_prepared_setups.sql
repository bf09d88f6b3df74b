-- Somebody who sets up shops prepares what a branch begins with, and sends it by a code that its owner has given them. It waits here,
-- and reaches no record of the branch before the owner has looked at it: their device then writes it, as it writes their own files.

create table korvel.prepared_setups (
  id uuid primary key default gen_random_uuid(),
  business_id uuid not null,
  branch_id uuid not null,
  scopes text[] not null,
  -- Whoever reads this table learns no code from it.
  code_hash bytea not null unique,
  expires_at timestamptz not null,
  status text not null default 'granted'
    check (status in ('granted', 'awaiting_owner_approval', 'importing', 'imported', 'rejected')),
  source_filename text,
  source_hash text,
  counts jsonb,
  -- Names, addresses and wages: gone as soon as the owner has decided and their device is done.
  rows jsonb,
  sent_at timestamptz,
  decided_by uuid,
  -- Which device writes it, and since when.
  device_id text,
  decided_at timestamptz,
  result jsonb,
  foreign key (business_id, branch_id) references public.korvel_branches (business_id, id) on delete cascade
);
create index on korvel.prepared_setups (branch_id, sent_at);

create table korvel.wrong_setup_codes (sender_hash bytea not null, tried_at timestamptz not null default now());
create index on korvel.wrong_setup_codes (sender_hash);
alter table korvel.prepared_setups enable row level security;
alter table korvel.wrong_setup_codes enable row level security;

-- Without what people mistake for one another: 60 bits are left in twelve characters.
create function korvel.setup_code_hash(p_code text) returns bytea language sql immutable set search_path = '' as $$
  select sha256(convert_to(
    translate(regexp_replace(upper(coalesce(p_code, '')), '[^A-Z0-9]', '', 'g'), 'OIL', '011'), 'utf8'
  ))
$$;

create function korvel.only_owner_of(p_business_id uuid, p_branch_id uuid) returns void
language plpgsql stable security definer set search_path = '' as $$
begin
  if not exists (
    select from public.korvel_branches
    where id = p_branch_id and business_id = p_business_id and business_id in (select korvel.owned_businesses())
  ) then
    raise exception 'Only the business owner can import a setup workbook.' using errcode = '42501';
  end if;
end
$$;

create function public.korvel_create_setup_grant(
  p_business_id uuid, p_branch_id uuid, p_scopes text[], p_valid_minutes integer default 60
) returns jsonb language plpgsql security definer set search_path = '' as $$
declare
  letters constant text := '0123456789ABCDEFGHJKMNPQRSTVWXYZ';
  bytes constant bytea := extensions.gen_random_bytes(12);
  code text := '';
  ends constant timestamptz := now() + interval '1 minute' * least(greatest(coalesce(p_valid_minutes, 60), 1), 60);
begin
  perform korvel.only_owner_of(p_business_id, p_branch_id);
  if coalesce(cardinality(p_scopes), 0) = 0 or not p_scopes <@ '{catalogue,customers,employees,payroll}' then
    raise exception 'Choose allowed data' using errcode = '22023';
  end if;
  for place in 0..11 loop
    code := code || case when place in (4, 8) then '-' else '' end || substr(letters, get_byte(bytes, place) % 32 + 1, 1);
  end loop;
  delete from korvel.prepared_setups where status = 'granted' and expires_at < now();
  insert into korvel.prepared_setups (business_id, branch_id, scopes, code_hash, expires_at)
  values (p_business_id, p_branch_id, p_scopes, korvel.setup_code_hash(code), ends);
  return jsonb_build_object('token', code, 'expires_at', ends);
end
$$;

-- Without an id for a code that is none or has expired, and "locked" for whoever has tried too many: ten wrong ones an hour from one
-- address.
create function korvel.setup_of_code(p_code text, p_sender text) returns korvel.prepared_setups
language plpgsql security definer set search_path = '' as $$
declare
  sender constant bytea := korvel.hash_of(korvel.line_of(p_sender));
  found korvel.prepared_setups;
begin
  perform pg_advisory_xact_lock(hashtextextended('setup code by ' || encode(sender, 'hex'), 0));
  delete from korvel.wrong_setup_codes where tried_at < now() - interval '1 hour';
  if (select count(*) from korvel.wrong_setup_codes where sender_hash = sender) >= 10 then
    found.status := 'locked';
    return found;
  end if;
  select * into found from korvel.prepared_setups
  where code_hash = korvel.setup_code_hash(p_code) and expires_at > now() for update;
  if found.id is null then
    insert into korvel.wrong_setup_codes (sender_hash) values (sender);
  end if;
  return found;
end
$$;

-- For the edge function, which nobody has to sign in for: whose code this is, and what may be sent with it.
create function public.korvel_open_setup_code(p_code text, p_sender text) returns jsonb
language plpgsql security definer set search_path = '' as $$
declare
  setup constant korvel.prepared_setups := korvel.setup_of_code(p_code, p_sender);
begin
  if setup.status = 'locked' then
    return '{"error": "too_many_wrong_setup_codes"}';
  elsif setup.id is null then
    return '{"error": "setup_code_invalid_or_expired"}';
  elsif setup.status <> 'granted' then
    return '{"error": "setup_code_already_used"}';
  end if;
  return (
    select jsonb_build_object(
      'businessName', business.business_name, 'branchName', branch.branch_name, 'scopes', setup.scopes,
      'expiresAt', setup.expires_at
    )
    from public.korvel_branches branch join public.korvel_businesses business on business.id = branch.business_id
    where branch.id = setup.branch_id
  );
end
$$;

create function public.korvel_send_setup(p_code text, p_sender text, p_filename text, p_hash text, p_rows jsonb)
returns jsonb language plpgsql security definer set search_path = '' as $$
declare
  setup korvel.prepared_setups := korvel.setup_of_code(p_code, p_sender);
  total integer;
begin
  if setup.status = 'locked' then
    return '{"error": "too_many_wrong_setup_codes"}';
  elsif setup.id is null then
    return '{"error": "setup_code_invalid_or_expired"}';
  elsif setup.status <> 'granted' then
    -- The same workbook once more: its sender has heard no answer.
    return case when setup.source_hash = p_hash then jsonb_build_object('counts', setup.counts)
      else '{"error": "setup_code_already_used"}' end;
  elsif length(p_rows::text) > 4000000 then
    return '{"error": "setup_workbook_too_large"}';
  elsif exists (select from jsonb_object_keys(p_rows) scope where scope <> all(setup.scopes)) then
    return '{"error": "setup_data_not_allowed"}';
  elsif exists (
    select from jsonb_each(p_rows) scope, jsonb_array_elements(scope.value) line, jsonb_each(line) cell
    where jsonb_typeof(cell.value) <> 'string' or length(cell.value #>> '{}') > 4000
  ) then
    return '{"error": "setup_workbook_unreadable"}';
  end if;
  total := (select sum(jsonb_array_length(value)) from jsonb_each(p_rows));
  if coalesce(total, 0) = 0 then
    return '{"error": "setup_workbook_empty"}';
  elsif total > 5000 then
    return '{"error": "setup_workbook_too_large"}';
  end if;
  update korvel.prepared_setups set
    status = 'awaiting_owner_approval', source_filename = left(p_filename, 200), source_hash = p_hash, sent_at = now(),
    counts = (select jsonb_object_agg(key, jsonb_array_length(value)) from jsonb_each(p_rows)),
    -- A PIN that somebody else has chosen is nobody's secret.
    rows = (
      select jsonb_object_agg(scope.key, (
        select coalesce(jsonb_agg(line - 'initial_pin' order by place), '[]')
        from jsonb_array_elements(scope.value) with ordinality lines(line, place)
      )) from jsonb_each(p_rows) scope
    )
  where id = setup.id returning * into setup;
  return jsonb_build_object('counts', setup.counts);
end
$$;

create function public.korvel_prepared_setups(p_business_id uuid, p_branch_id uuid) returns jsonb
language plpgsql stable security definer set search_path = '' as $$
begin
  perform korvel.only_owner_of(p_business_id, p_branch_id);
  return (
    select coalesce(jsonb_agg(jsonb_build_object(
      'id', id, 'source_filename', source_filename, 'status', status, 'sent_at', sent_at, 'device_id', device_id,
      'validation_summary', jsonb_build_object('counts', counts, 'errors', coalesce(result -> 'issues', '[]')), 'result', result
    ) order by sent_at desc), '[]')
    from (
      select * from korvel.prepared_setups where branch_id = p_branch_id and status <> 'granted' order by sent_at desc limit 30
    ) latest
  );
end
$$;

create function korvel.prepared_setup(p_business_id uuid, p_branch_id uuid, p_id uuid) returns korvel.prepared_setups
language plpgsql security definer set search_path = '' as $$
declare
  setup korvel.prepared_setups;
begin
  perform korvel.only_owner_of(p_business_id, p_branch_id);
  select * into setup from korvel.prepared_setups where id = p_id and branch_id = p_branch_id and status <> 'granted' for update;
  if setup.id is null then
    raise exception 'This import is no longer there.' using errcode = '22023';
  end if;
  return setup;
end
$$;

-- What the owner looks at before they decide.
create function public.korvel_setup_rows(p_business_id uuid, p_branch_id uuid, p_id uuid) returns jsonb
language sql security definer set search_path = '' as $$
  select (korvel.prepared_setup(p_business_id, p_branch_id, p_id)).rows
$$;

-- "approve" gives the rows to one device, which writes them. One that was stopped goes on; another takes over after a quarter of an
-- hour, so that nothing is written twice at once.
create function public.korvel_decide_setup(
  p_business_id uuid, p_branch_id uuid, p_id uuid, p_is_approved boolean, p_device_id text default null
) returns jsonb language plpgsql security definer set search_path = '' as $$
declare
  setup constant korvel.prepared_setups := korvel.prepared_setup(p_business_id, p_branch_id, p_id);
begin
  if p_is_approved and setup.status = 'importing' and setup.device_id is distinct from p_device_id
    and setup.decided_at > now() - interval '15 minutes' then
    raise exception 'Another of your devices is writing this import.' using errcode = '22023';
  elsif setup.status <> 'awaiting_owner_approval' and not (p_is_approved and setup.status = 'importing') then
    -- Its answer was lost.
    if not p_is_approved and setup.status = 'rejected' then
      return null;
    end if;
    raise exception 'This import was decided already.' using errcode = '22023';
  end if;
  update korvel.prepared_setups set
    status = case when p_is_approved then 'importing' else 'rejected' end,
    rows = case when p_is_approved then rows end, decided_by = auth.uid(), decided_at = now(), device_id = p_device_id
  where id = p_id;
  return case when p_is_approved then setup.rows end;
end
$$;

create function public.korvel_finish_setup(p_business_id uuid, p_branch_id uuid, p_id uuid, p_result jsonb) returns void
language plpgsql security definer set search_path = '' as $$
declare
  setup constant korvel.prepared_setups := korvel.prepared_setup(p_business_id, p_branch_id, p_id);
begin
  if setup.status = 'importing' then
    update korvel.prepared_setups set status = 'imported', rows = null, result = p_result where id = p_id;
  end if;
end
$$;

-- Before all goods of a branch are deleted for good: where it has a PIN, whoever asks has to know it. A wrong one is answered, so that
-- it counts as tried.
create function public.korvel_allow_goods_reset(
  p_business_id uuid, p_branch_id uuid, p_pin_salt text default null, p_pin_hash text default null
) returns text language plpgsql security definer set search_path = '' as $$
begin
  perform korvel.need(p_branch_id, 'products.archive');
  perform korvel.need(p_branch_id, 'inventory.adjust');
  if not exists (select from korvel.valid_pins where business_id = p_business_id and holder = p_branch_id) then
    return 'right';
  end if;
  return korvel.check_pin(p_business_id, p_branch_id, p_pin_salt, p_pin_hash, auth.uid());
end
$$;

grant execute on function
  public.korvel_create_setup_grant, public.korvel_prepared_setups, public.korvel_setup_rows, public.korvel_decide_setup,
  public.korvel_finish_setup, public.korvel_allow_goods_reset
to authenticated;
