-- Who had returned a part of what a gift card paid got nothing for it: the card was good again only with the rest of the sale. Now
-- it pays once more what came back to it.

-- Paid with what had come back, and not as another receipt of the card's.
alter table korvel.stored_value_uses add column is_rest boolean not null default false;

-- What refunds have given back to a code of what it had paid of a sale. Receipts name a code as tills keep it.
create function korvel.paid_back_to_code(
  p_code korvel.stored_value_codes, p_sale public.korvel_transactions
) returns numeric language sql stable set search_path = '' as $$
  select coalesce(sum((back ->> 'amount')::numeric), 0)
  from public.korvel_sale_refunds refund cross join jsonb_array_elements(refund.record_payload -> 'tenderAllocations') back
  where refund.business_id = p_sale.business_id and refund.branch_id = p_sale.branch_id
    and refund.transaction_local_id = p_sale.local_id and back ->> 'method' = p_code.type
    and back ->> 'referenceNumber' = regexp_replace(p_code.code, '.{4}(..)$', '****\1')
$$;

-- How many receipts a code has paid, and what it pays of the next. A sale that was voided gives its receipt back, and so does one
-- of which all was paid back; one that came back in part gives back that part. What was paid with such a part is then missing from
-- the receipt, should the rest come back, too.
create function korvel.standing_of_code(
  p_code korvel.stored_value_codes, p_except text default '', out receipts integer, out payable numeric
) language sql stable set search_path = '' as $$
  select used, greatest(0, least(p_code.amount, greatest(0, p_code.max_receipts - used) * p_code.amount + back - spent))
  from (
    select (count(*) filter (where not is_rest))::integer as used,
      coalesce(sum(least(paid.amount, given.back)), 0) as back, coalesce(sum(paid.amount) filter (where is_rest), 0) as spent
    from korvel.stored_value_uses paid
    left join public.korvel_transactions sale
      on sale.business_id = paid.business_id and sale.idempotency_key = paid.settlement_key
    cross join lateral (
      select sale.status in ('voided', 'refunded', 'partially_refunded')
        and not korvel.is_doubted(sale.business_id, sale.local_id) as counts
    ) undone
    cross join lateral (
      select case when undone.counts then korvel.paid_back_to_code(p_code, sale) else 0 end as back
    ) given
    where paid.business_id = p_code.business_id and paid.code_id = p_code.id and paid.settlement_key <> p_except
      and (undone.counts is not true or sale.status = 'partially_refunded')
  ) uses
$$;

create or replace function korvel.describe_code(p_code korvel.stored_value_codes) returns jsonb
language sql stable set search_path = '' as $$
  select jsonb_strip_nulls(jsonb_build_object(
    'id', p_code.id, 'code', p_code.code, 'name', p_code.name, 'type', p_code.type, 'amount', p_code.amount,
    'maxReceipts', p_code.max_receipts, 'redeemedReceipts', receipts, 'payable', payable, 'expiresAt', p_code.expires_at,
    'createdAt', p_code.created_at,
    'status', case when p_code.is_disabled then 'disabled' when payable <= 0 then 'redeemed' else 'active' end
  )) from korvel.standing_of_code(p_code)
$$;

create or replace function korvel.problem_of_code(p_code korvel.stored_value_codes, p_settlement_key text default '') returns text
language sql stable set search_path = '' as $$
  select case
    when p_code.id is null then 'not_found'
    when p_code.is_disabled then 'disabled'
    when p_code.expires_at < (now() at time zone 'Asia/Manila')::date then 'expired'
    when (korvel.standing_of_code(p_code, p_settlement_key)).payable <= 0 then 'used_up'
  end
$$;
drop function korvel.receipts_of_code;

create or replace function public.korvel_check_stored_value_code(p_branch_id uuid, p_type text, p_code text) returns jsonb
language plpgsql security definer set search_path = '' as $$
declare
  code korvel.stored_value_codes;
  problem text;
begin
  perform korvel.need(p_branch_id, 'pos.use');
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
  return case
    when problem is null
      then jsonb_build_object('amount', (korvel.standing_of_code(code)).payable, 'name', code.name)
    else jsonb_build_object('problem', problem)
  end;
end
$$;

create or replace function public.korvel_use_stored_value_codes(p_branch_id uuid, p_settlement_key text, p_payments jsonb)
returns jsonb language plpgsql security definer set search_path = '' as $$
declare
  payment record;
  code korvel.stored_value_codes;
  standing record;
  problem text;
  used uuid[] := '{}';
  rests uuid[] := '{}';
begin
  perform korvel.need(p_branch_id, 'pos.use');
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
    standing := korvel.standing_of_code(code, p_settlement_key);
    problem := coalesce(
      korvel.problem_of_code(code, p_settlement_key), case when payment.amount > standing.payable then 'too_much' end
    );
    if problem is not null then
      return jsonb_strip_nulls(jsonb_build_object('problem', problem, 'code', payment.code, 'amount', standing.payable));
    end if;
    used := used || code.id;
    if standing.receipts >= code.max_receipts then
      rests := rests || code.id;
    end if;
  end loop;
  if not exists (
    select from public.korvel_transactions sale join public.korvel_branches branch using (business_id)
    where branch.id = p_branch_id and sale.idempotency_key = p_settlement_key
  ) then
    delete from korvel.stored_value_uses paid using korvel.stored_value_codes known
    where known.business_id = paid.business_id and known.id = code_id and known.branch_id = p_branch_id
      and settlement_key = p_settlement_key and code_id <> all(used);
  end if;
  insert into korvel.stored_value_uses (business_id, code_id, settlement_key, amount, is_rest)
  select stored.business_id, stored.id, p_settlement_key, sum(given.amount), stored.id = any(rests)
  from jsonb_to_recordset(p_payments) given(type text, code text, amount numeric)
  join korvel.stored_value_codes stored on stored.id = any(used) and stored.branch_id = p_branch_id
    and stored.code = upper(trim(given.code))
  group by stored.business_id, stored.id
  on conflict (business_id, code_id, settlement_key) do update set amount = excluded.amount, is_rest = excluded.is_rest;
  return '{}';
end
$$;
