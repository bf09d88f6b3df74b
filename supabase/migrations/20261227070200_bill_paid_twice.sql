-- Two tills that are apart may be paid for the same bill. Both have the money: what is known of its tenders is kept of both.
alter table public.korvel_payment_intents drop constraint korvel_payment_intents_business_id_idempotency_key_key;
create index on public.korvel_payment_intents (business_id, idempotency_key);
