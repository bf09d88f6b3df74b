-- Two tills that were apart have taken the same sale back. The money has left both drawers, and the day's sales fall once: each refund
-- says what the sale still had to give of it, where that is less.
create function korvel.settle_refunds() returns trigger language plpgsql security definer set search_path = '' as $$
begin
  update public.korvel_sale_refunds refund
  set record_payload = (record_payload - 'due')
    || case when judged.due < amount then jsonb_build_object('due', judged.due) else '{}' end
  from (
    select given.id, korvel.refund_due(given) as due from public.korvel_sale_refunds given
    where given.business_id = new.business_id and given.branch_id = new.branch_id and given.transaction_local_id = new.local_id
  ) judged
  where refund.id = judged.id and refund.record_payload -> 'due' is distinct from to_jsonb(nullif(judged.due, refund.amount));
  return null;
end
$$;
create trigger settle_refunds after update on public.korvel_transactions
  for each row when (new.record_payload ? 'refundedTotal') execute function korvel.settle_refunds();

alter function korvel.additions_of_refund(public.korvel_sale_refunds) rename to additions_of_whole_refund;
create function korvel.additions_of_refund(refund public.korvel_sale_refunds) returns setof korvel.addition
language sql stable set search_path = '' as $$
  select day, part, count, added.amount * due / refund.amount, quantity * due / refund.amount, cost * due / refund.amount
  from korvel.additions_of_whole_refund(refund) added
  cross join lateral (select coalesce((refund.record_payload ->> 'due')::numeric, refund.amount) as due) settled
  where due > 0
$$;

update public.korvel_sale_refunds refund set record_payload = record_payload || jsonb_build_object('due', korvel.refund_due(refund))
where korvel.refund_due(refund) < amount;
