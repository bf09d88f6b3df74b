-- A hand-over whose missing cash was charged to a customer may have been refused by another owner before the charge arrived. That
-- takes it back, as the void of a sale does.

create or replace function korvel.require_proof_of_payment() returns trigger
language plpgsql security definer set search_path = '' as $$
begin
  if new.branch_id not in (select korvel.places()) then
    -- Refused by the table itself, which tells strangers nothing of sales.
    return new;
  elsif new.type = 'payment' and not (
    new.branch_id in (select korvel.may('cash.manage')) or exists (
      select from public.korvel_drawer_collections collected
      where business_id = new.business_id and id = new.remittance_collection_id and branch_id = new.branch_id
        and source_type = 'credit_payment' and source_id = new.credit_account_id::text and amount >= new.amount
    ) and not exists (
      select from public.korvel_credit_transactions
      where business_id = new.business_id and credit_account_id = new.credit_account_id and type = 'payment'
        and remittance_collection_id = new.remittance_collection_id and id <> new.id
    )
  ) then
    raise exception 'The money of this payment is in no drawer yet.';
  elsif new.type = 'return' and not exists (
    select from public.korvel_transactions sale
    where business_id = new.business_id and branch_id = new.branch_id and local_id = korvel.sale_in(new.source_id)
      and case when new.source_id = local_id || ':void' then status = 'voided' else exists (
        select from public.korvel_sale_refunds refund
        where refund.business_id = sale.business_id and refund.branch_id = sale.branch_id
          and refund.transaction_local_id = sale.local_id and new.source_id = sale.local_id || ':' || refund.local_id
      ) end
  ) and not exists (
    select from public.korvel_credit_transactions charge
    join public.korvel_remittances refused using (business_id, branch_id)
    where charge.business_id = new.business_id and charge.branch_id = new.branch_id
      and charge.credit_account_id = new.credit_account_id and charge.type = 'charge' and charge.amount >= new.amount
      and new.source_id = charge.source_id || ':refused' and refused.status in ('rejected', 'voided_duplicate')
      and refused.record -> 'varianceItems' @> jsonb_build_array(jsonb_build_object('id', charge.source_id))
      and not exists (
        select from public.korvel_credit_transactions
        where business_id = new.business_id and credit_account_id = new.credit_account_id and type = 'return'
          and source_id = new.source_id and id <> new.id
      )
  ) then
    raise exception 'The cloud has not heard yet that this sale was taken back.';
  end if;
  return new;
end
$$;
