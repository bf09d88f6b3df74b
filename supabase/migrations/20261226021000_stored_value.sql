-- Gift cards and store credit. A code is money: whoever reads it can spend it. Those who make codes see them; a till asks
-- about the one that a customer shows, and whoever guesses is stopped after a few.

create table korvel.stored_value_codes (
  id uuid primary key,
  business_id uuid not null,
  branch_id uuid not null,
  type text not null check (type in ('store_credit', 'gift_card')),
  code text not null,
  name text not null default '',
  -- What it pays of each receipt, at most.
  amount numeric not null check (amount > 0),
  max_receipts integer not null default 1 check (max_receipts > 0),
  expires_at date,
  is_disabled boolean not null default false,
  created_at timestamptz not null default now(),
  created_by uuid default auth.uid(),
  foreign key (business_id, branch_id) references public.korvel_branches (business_id, id) on delete cascade,
  unique (branch_id, code)
);
-- One line a sale, named by its settlement key: a till whose answer got lost asks again and has used the code once.
create table korvel.stored_value_uses (
  code_id uuid not null references korvel.stored_value_codes on delete cascade,
  settlement_key text not null,
  amount numeric not null,
  used_at timestamptz not null default now(),
  used_by uuid default auth.uid(),
  primary key (code_id, settlement_key)
);
create index on korvel.stored_value_uses (settlement_key);
create table korvel.stored_value_guesses (
  guessed_by uuid not null,
  guessed_at timestamptz not null default now()
);
create index on korvel.stored_value_guesses (guessed_by, guessed_at);
alter table korvel.stored_value_codes enable row level security;
alter table korvel.stored_value_uses enable row level security;
alter table korvel.stored_value_guesses enable row level security;

-- How many receipts it paid. One that was voided gives it back.
create function korvel.receipts_of_code(p_code korvel.stored_value_codes, p_except text default '') returns integer
language sql stable set search_path = '' as $$
  select count(*)::integer from korvel.stored_value_uses paid
  where code_id = p_code.id and settlement_key <> p_except and not exists (
    select from public.korvel_transactions sale
    where sale.business_id = p_code.business_id and sale.idempotency_key = paid.settlement_key and sale.status = 'voided'
  )
$$;

create function korvel.describe_code(p_code korvel.stored_value_codes) returns jsonb
language sql stable set search_path = '' as $$
  select jsonb_strip_nulls(jsonb_build_object(
    'id', p_code.id, 'code', p_code.code, 'name', p_code.name, 'type', p_code.type, 'amount', p_code.amount,
    'maxReceipts', p_code.max_receipts, 'redeemedReceipts', used, 'expiresAt', p_code.expires_at,
    'createdAt', p_code.created_at,
    'status', case when p_code.is_disabled then 'disabled' when used >= p_code.max_receipts then 'redeemed' else 'active' end
  )) from (select korvel.receipts_of_code(p_code) as used) counted
$$;

create function korvel.require_code_maker(p_branch_id uuid) returns void
language plpgsql stable set search_path = '' as $$
begin
  if p_branch_id not in (
    select korvel.branches_with_right('{cash.manage,settings.manage}', '{owner,super_admin,branch_sales_manager}')
  ) then
    raise exception 'You may not see these codes.' using errcode = '42501';
  end if;
end
$$;

create function public.korvel_stored_value_codes(p_branch_id uuid, p_type text) returns jsonb
language plpgsql stable security definer set search_path = '' as $$
begin
  perform korvel.require_code_maker(p_branch_id);
  return (
    select coalesce(jsonb_agg(korvel.describe_code(newest) order by created_at desc), '[]')
    from (
      select * from korvel.stored_value_codes where branch_id = p_branch_id and type = p_type
      order by created_at desc limit 200
    ) newest
  );
end
$$;

-- "PASKO-7K2M9Q": six random letters and digits behind what the owner chose.
create function korvel.new_stored_value_code(p_prefix text) returns text language sql volatile set search_path = '' as $$
  select p_prefix || '-' || string_agg(
    substr('0123456789ABCDEFGHIJKLMNOPQRSTUVWXYZ', 1 + get_byte(bytes, place) % 36, 1), ''
  )
  from (select decode(replace(gen_random_uuid()::text, '-', ''), 'hex') as bytes) random, generate_series(0, 5) place
$$;

-- Under an id of the device's: asked twice, there is one code.
create function public.korvel_make_stored_value_code(p_branch_id uuid, p_details jsonb) returns jsonb
language plpgsql security definer set search_path = '' as $$
declare
  kind constant text := case p_details ->> 'type' when 'gift_card' then 'gift_card' else 'store_credit' end;
  prefix constant text := left(regexp_replace(upper(coalesce(p_details ->> 'prefix', '')), '[^A-Z0-9]', '', 'g'), 10);
  made korvel.stored_value_codes;
begin
  perform korvel.require_code_maker(p_branch_id);
  if coalesce((p_details ->> 'amount')::numeric, 0) <= 0 then
    raise exception 'Enter an amount above zero.';
  end if;
  loop
    select * into made from korvel.stored_value_codes where id = (p_details ->> 'id')::uuid and branch_id = p_branch_id;
    exit when made.id is not null;
    insert into korvel.stored_value_codes (
      id, business_id, branch_id, type, code, name, amount, max_receipts, expires_at
    )
    select (p_details ->> 'id')::uuid, business_id, id, kind,
      korvel.new_stored_value_code(coalesce(nullif(prefix, ''), case kind when 'gift_card' then 'GIFT' else 'CREDIT' end)),
      left(coalesce(p_details ->> 'name', ''), 80), round((p_details ->> 'amount')::numeric, 2),
      greatest(1, coalesce((p_details ->> 'maxReceipts')::integer, 1)), (p_details ->> 'expiresAt')::date
    from public.korvel_branches where id = p_branch_id
    on conflict (branch_id, code) do nothing;
  end loop;
  return korvel.describe_code(made);
end
$$;

create function public.korvel_disable_stored_value_code(p_branch_id uuid, p_code_id uuid) returns void
language plpgsql security definer set search_path = '' as $$
begin
  perform korvel.require_code_maker(p_branch_id);
  update korvel.stored_value_codes set is_disabled = true where id = p_code_id and branch_id = p_branch_id;
end
$$;

create function korvel.require_till(p_branch_id uuid) returns void language plpgsql stable set search_path = '' as $$
begin
  if p_branch_id not in (
    select korvel.branches_with_right('{pos.use}', '{owner,super_admin,branch_sales_manager,cashier}')
  ) then
    raise exception 'You may not take payments here.' using errcode = '42501';
  end if;
end
$$;

-- What stops a code from paying a sale, or null.
create function korvel.problem_of_code(p_code korvel.stored_value_codes, p_settlement_key text default '') returns text
language sql stable set search_path = '' as $$
  select case
    when p_code.id is null then 'not_found'
    when p_code.is_disabled then 'disabled'
    when p_code.expires_at < (now() at time zone 'Asia/Manila')::date then 'expired'
    when korvel.receipts_of_code(p_code, p_settlement_key) >= p_code.max_receipts then 'used_up'
  end
$$;

create function korvel.has_guessed_enough() returns boolean language sql stable set search_path = '' as $$
  select count(*) >= 20 from korvel.stored_value_guesses
  where guessed_by = auth.uid() and guessed_at > now() - interval '15 minutes'
$$;

-- Answers instead of failing: a failure would take back that somebody has guessed.
create function public.korvel_check_stored_value_code(p_branch_id uuid, p_type text, p_code text) returns jsonb
language plpgsql security definer set search_path = '' as $$
declare
  code korvel.stored_value_codes;
  problem text;
begin
  perform korvel.require_till(p_branch_id);
  if korvel.has_guessed_enough() then
    return jsonb_build_object('problem', 'too_many_tries');
  end if;
  select * into code from korvel.stored_value_codes stored
  where branch_id = p_branch_id and type = p_type and stored.code = upper(trim(p_code));
  if code.id is null then
    delete from korvel.stored_value_guesses where guessed_by = auth.uid() and guessed_at < now() - interval '1 hour';
    insert into korvel.stored_value_guesses (guessed_by) values (auth.uid());
  end if;
  problem := korvel.problem_of_code(code);
  return case when problem is null then jsonb_build_object('amount', code.amount, 'name', code.name)
    else jsonb_build_object('problem', problem) end;
end
$$;

-- The codes that pay one sale, all of them: what an earlier attempt had used and this one does not is free again, until the
-- cloud has the sale.
create function public.korvel_use_stored_value_codes(p_branch_id uuid, p_settlement_key text, p_payments jsonb)
returns jsonb language plpgsql security definer set search_path = '' as $$
declare
  payment record;
  code korvel.stored_value_codes;
  problem text;
  used uuid[] := '{}';
begin
  perform korvel.require_till(p_branch_id);
  if korvel.has_guessed_enough() then
    return jsonb_build_object('problem', 'too_many_tries');
  end if;
  -- Two tills with the same codes wait for each other, whichever code each of them names first.
  for payment in
    select type, upper(trim(given.code)) as code, sum(amount) as amount
    from jsonb_to_recordset(p_payments) given(type text, code text, amount numeric)
    group by 1, 2 order by 2
  loop
    select * into code from korvel.stored_value_codes stored
    where branch_id = p_branch_id and type = payment.type and stored.code = payment.code for update;
    if code.id is null then
      insert into korvel.stored_value_guesses (guessed_by) values (auth.uid());
    end if;
    problem := coalesce(
      korvel.problem_of_code(code, p_settlement_key), case when payment.amount > code.amount then 'too_much' end
    );
    if problem is not null then
      return jsonb_strip_nulls(jsonb_build_object('problem', problem, 'code', payment.code, 'amount', code.amount));
    end if;
    used := used || code.id;
  end loop;
  if not exists (
    select from public.korvel_transactions sale join public.korvel_branches branch using (business_id)
    where branch.id = p_branch_id and sale.idempotency_key = p_settlement_key
  ) then
    delete from korvel.stored_value_uses paid using korvel.stored_value_codes known
    where known.id = code_id and known.branch_id = p_branch_id and settlement_key = p_settlement_key
      and code_id <> all(used);
  end if;
  insert into korvel.stored_value_uses (code_id, settlement_key, amount)
  select stored.id, p_settlement_key, sum(given.amount)
  from jsonb_to_recordset(p_payments) given(type text, code text, amount numeric)
  join korvel.stored_value_codes stored on stored.id = any(used) and stored.code = upper(trim(given.code))
  group by stored.id
  on conflict (code_id, settlement_key) do update set amount = excluded.amount;
  return '{}';
end
$$;

grant execute on function
  public.korvel_stored_value_codes, public.korvel_make_stored_value_code, public.korvel_disable_stored_value_code,
  public.korvel_check_stored_value_code, public.korvel_use_stored_value_codes
to authenticated;

-- Until now they lay in the payment settings, which every cashier's device reads.
insert into korvel.stored_value_codes (
  id, business_id, branch_id, type, code, name, amount, max_receipts, expires_at, is_disabled, created_by
)
select gen_random_uuid(), business_id, branch_id, type, upper(code), coalesce(name, ''), amount,
  least(greatest(1, coalesce("maxReceipts", 1)), 1000000)::integer, nullif("expiresAt", '')::date, coalesce(status, 'active') <> 'active', null
from public.korvel_payment_settings setting,
  jsonb_to_recordset(case jsonb_typeof(record -> 'instruments') when 'array' then record -> 'instruments' else '[]' end)
    code(code text, name text, type text, amount numeric, "maxReceipts" numeric, "expiresAt" text, status text)
where amount > 0 and type in ('store_credit', 'gift_card') and code is not null
on conflict do nothing;
create function korvel.without_codes() returns trigger language plpgsql set search_path = '' as $$
begin
  new.record := new.record - 'instruments';
  return new;
end
$$;
create trigger without_codes before insert or update on public.korvel_payment_settings
  for each row when (new.record ? 'instruments') execute function korvel.without_codes();
update public.korvel_payment_settings set updated_at = updated_at where record ? 'instruments';
