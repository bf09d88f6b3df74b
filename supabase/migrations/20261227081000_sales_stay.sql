-- Whoever calls the cloud by hand could write a sale again as something else: one that was paid in cash as a gift card, or as a
-- reward that brought none, and keep the cash. After its settlement a sale is taken back, and its checks move on: nothing else.
create function korvel.keep_sale() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  new.record_payload := coalesce(old.record_payload, '{}') || (
    select coalesce(jsonb_object_agg(key, value), '{}') from jsonb_each(new.record_payload)
    where old.record_payload is null or key in (
      'status', 'voidReason', 'voidedBy', 'voidedAt', 'authorizedBy', 'refundReason', 'refundedBy', 'refundedAt',
      'refundedTotal', 'updatedAt'
    )
  );
  if jsonb_typeof(old.payment_details) = 'array' and new.payment_details is distinct from old.payment_details then
    new.payment_details := (
      select coalesce(jsonb_agg(
        case when paid ->> 'method' = 'check' and given ->> 'method' = 'check' and given -> 'amount' = paid -> 'amount'
          then given else paid end
        order by place
      ), '[]')
      from jsonb_array_elements(old.payment_details) with ordinality was(paid, place)
      left join jsonb_array_elements(
        case jsonb_typeof(new.payment_details) when 'array' then new.payment_details else '[]' end
      ) with ordinality list(given, place) using (place)
    );
  end if;
  return new;
end
$$;
-- Behind `add_up_refunds`: triggers run in the order of their names.
create trigger keep_sale before update on public.korvel_transactions
  for each row when (auth.uid() is not null) execute function korvel.keep_sale();

-- A till uses the code of a gift card before it has the sale. Where none was used, nothing was paid: the sale is taken in all
-- the same, and says so.
create function korvel.check_codes() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  new.payment_details := (
    select jsonb_agg(
      case when asked > coalesce(used, 0) + 0.011 then payment || '{"status": "failed"}' else payment end order by place
    )
    from (
      select payment, place, payment ->> 'method' as method, case when payment ->> 'method' in ('gift_card', 'store_credit')
        then sum((payment ->> 'amount')::numeric) over (partition by payment ->> 'method' order by place) end as asked
      from jsonb_array_elements(new.payment_details) with ordinality list(payment, place)
    ) payments
    left join (
      select code.type as method, sum(paid.amount) as used
      from korvel.stored_value_uses paid join korvel.stored_value_codes code on code.id = paid.code_id
      where paid.settlement_key = new.idempotency_key and code.branch_id = new.branch_id
      group by 1
    ) codes using (method)
  );
  return new;
end
$$;
create trigger check_codes before insert on public.korvel_transactions
  for each row when (jsonb_path_exists(
    new.payment_details, 'lax $[*] ? (@.method == "gift_card" || @.method == "store_credit")'
  )) execute function korvel.check_codes();
