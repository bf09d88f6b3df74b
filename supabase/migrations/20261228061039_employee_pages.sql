-- An employee's own page opens by what stands in the code on their ID card. It stood in the list of who works in a branch: a
-- colleague could guess at the PIN of somebody else's page, and each wrong guess shut the page to its owner.

-- Every till tells by a hash whose card was scanned. Who makes the cards, reads what is on them.
alter table public.korvel_employees add digital_id_hash text;
update public.korvel_employees set digital_id_hash = encode(sha256(convert_to(lower(btrim(digital_id_token)), 'utf8')), 'hex')
where btrim(digital_id_token) <> '';
insert into public.korvel_personnel_files as file (id, business_id, branch_id, record, updated_at)
select id, business_id, branch_id, jsonb_build_object('digitalIdToken', digital_id_token), now()
from public.korvel_employees where btrim(digital_id_token) <> ''
on conflict (business_id, id) do update set record = file.record || excluded.record, updated_at = excluded.updated_at;
alter table public.korvel_employees drop digital_id_token;
create index on public.korvel_employees (digital_id_hash);

create or replace function korvel.employee_of_pass(p_token text) returns setof public.korvel_employees
language sql stable security definer set search_path = '' as $$
  select * from public.korvel_employees
  where digital_id_hash = encode(sha256(convert_to(lower(btrim(p_token)), 'utf8')), 'hex') and deleted_at is null
    and status in ('active', 'on_leave')
  limit 1
$$;

-- Whoever guesses waits, and not whose page it is.
alter table korvel.employee_portals drop wrong_tries, drop locked_until;
create table korvel.portal_tries (
  business_id uuid not null,
  employee_id uuid not null,
  sender_hash bytea not null,
  wrong integer not null default 0,
  locked_until timestamptz,
  primary key (business_id, employee_id, sender_hash),
  foreign key (business_id, employee_id) references korvel.employee_portals on delete cascade
);
alter table korvel.portal_tries enable row level security;

create or replace function public.korvel_set_employee_portal_pin(p_employee_id uuid, p_pin text) returns void
language plpgsql security definer set search_path = '' as $$
declare
  new_salt constant text := gen_random_uuid()::text;
  business uuid;
begin
  update public.korvel_employees set portal_pin_configured = true, updated_at = now()
  where business_id = any(array(select korvel.places())) and id = p_employee_id
    and branch_id in (select korvel.may('payroll.edit', 'payroll.manage'))
  returning business_id into business;
  if business is null then
    raise exception 'You may not change this employee.' using errcode = '42501';
  elsif p_pin !~ '^\d{4,6}$' then
    raise exception 'Enter a PIN of 4 to 6 digits.' using errcode = '22023';
  end if;
  delete from korvel.employee_portals where business_id = business and employee_id = p_employee_id;
  insert into korvel.employee_portals (business_id, employee_id, salt, pin_hash)
  values (business, p_employee_id, new_salt, korvel.portal_hash(p_pin, new_salt));
end
$$;

-- Null for the right PIN, else the code of what is wrong. After five wrong ones nobody tries from that address for a quarter of an
-- hour, and after each one more for twice as long.
create or replace function korvel.portal_refusal(p_employee public.korvel_employees, p_pin text) returns text
language plpgsql security definer set search_path = '' as $$
declare
  sender constant bytea := korvel.hash_of(korvel.caller_address());
  portal korvel.employee_portals;
  tries korvel.portal_tries;
  is_right boolean;
begin
  select * into portal from korvel.employee_portals
  where business_id = p_employee.business_id and employee_id = p_employee.id;
  if portal.employee_id is null then
    return 'employee_pass_unavailable';
  end if;
  insert into korvel.portal_tries (business_id, employee_id, sender_hash)
  values (portal.business_id, portal.employee_id, sender) on conflict do nothing;
  select * into tries from korvel.portal_tries
  where business_id = portal.business_id and employee_id = portal.employee_id and sender_hash = sender for update;
  if tries.locked_until > now() then
    return 'employee_pin_temporarily_locked';
  end if;
  is_right := korvel.portal_hash(btrim(coalesce(p_pin, '')), portal.salt) = portal.pin_hash;
  update korvel.portal_tries set
    wrong = case when is_right then 0 else tries.wrong + 1 end,
    locked_until = case
      when not is_right and tries.wrong >= 4 then now() + interval '15 minutes' * 2 ^ least(tries.wrong - 4, 7)
    end
  where business_id = portal.business_id and employee_id = portal.employee_id and sender_hash = sender;
  return case when not is_right then 'employee_pin_invalid' end;
end
$$;
