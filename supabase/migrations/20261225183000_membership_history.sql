-- Whose history it is stands in the record, with everything else.
alter table public.korvel_membership_history drop column customer_id;
