-- Who approves a payment at a counter says in which drawer its money lies: without one it stood in those of all counters.
drop function public.korvel_review_customer_credit_payment(uuid, uuid, uuid, text, text);
create function public.korvel_review_customer_credit_payment(
  p_business_id uuid, p_branch_id uuid, p_request_id uuid, p_decision text, p_review_note text default null,
  p_pos_unit_id text default null
) returns jsonb language plpgsql security definer set search_path = '' as $$
declare
  request public.korvel_credit_payment_requests;
  account public.korvel_credit_accounts;
  payer text;
  method text;
  line uuid := gen_random_uuid();
begin
  select * into request from public.korvel_credit_payment_requests
  where id = p_request_id and business_id = p_business_id and branch_id = p_branch_id
    and branch_id in (select korvel.may('credit.manage'))
  for update;
  if request.id is null then
    raise exception 'You may not review this payment.' using errcode = '42501';
  elsif p_decision not in ('approved', 'rejected') then
    raise exception 'A payment is approved or rejected.' using errcode = '22023';
  elsif request.status <> 'pending' then
    return jsonb_build_object('id', request.id, 'status', request.status);
  end if;
  if p_decision = 'approved' then
    select * into account from public.korvel_credit_accounts
    where business_id = request.business_id and id = request.credit_account_id for update;
    if request.amount > korvel.owed_on(account) then
      raise exception 'The customer owes less than that by now. Enter the payment by hand.';
    end if;
    select customer_name into payer from public.korvel_customers
    where business_id = request.business_id and id = request.customer_id;
    method := case request.payment_method when 'counter_cash' then 'cash' else request.payment_method end;
    insert into public.korvel_drawer_collections (
      id, business_id, branch_id, source_type, source_id, label, payment_method, amount, created_by, created_at,
      pos_unit_id
    ) values (
      line, request.business_id, request.branch_id, 'credit_payment', request.credit_account_id,
      'Credit payment — ' || coalesce(payer, 'Customer'), method, request.amount, auth.uid(), now(),
      p_pos_unit_id
    );
    insert into public.korvel_credit_transactions (
      id, business_id, branch_id, credit_account_id, customer_id, type, amount, description, payment_method, payment_notes,
      source_type, source_id, reference_number, remittance_collection_id, created_at, created_by
    )
    select line, request.business_id, request.branch_id, request.credit_account_id, request.customer_id, 'payment',
      request.amount, note, method, note, 'manual', request.id, request.payment_reference, line, now(), auth.uid()
    from (values (
      case request.payment_method when 'gcash' then 'GCash' when 'maya' then 'Maya' else 'Counter' end
        || ' payment confirmed' || coalesce(' · Ref ' || request.payment_reference, '')
    )) confirmed(note);
  end if;
  update public.korvel_credit_payment_requests set
    status = p_decision, review_note = left(nullif(trim(p_review_note), ''), 400), reviewed_at = now(),
    linked_credit_transaction_id = case when p_decision = 'approved' then line end
  where id = request.id;
  return jsonb_build_object('id', request.id, 'status', p_decision);
end
$$;

grant execute on function public.korvel_review_customer_credit_payment to authenticated;
