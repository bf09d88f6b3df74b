-- Two tills that are apart may be paid for the same bill. The sale that comes second goes by another key, and the gift card that
-- had paid it counted as none; when the first was voided, the card was good again. Now its use goes along with it.
create or replace function korvel.check_codes() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  if new.idempotency_key like '%:again:%' then
    update korvel.stored_value_uses paid set settlement_key = new.idempotency_key
    from korvel.stored_value_codes code
    where code.id = paid.code_id and code.branch_id = new.branch_id
      and paid.settlement_key = split_part(new.idempotency_key, ':again:', 1) and not exists (
        select from public.korvel_transactions first
        where first.business_id = new.business_id and first.idempotency_key = paid.settlement_key
          and first.payment_details @> jsonb_build_array(jsonb_build_object('method', code.type))
      );
  end if;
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
