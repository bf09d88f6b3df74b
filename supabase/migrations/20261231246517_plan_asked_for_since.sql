-- Who asks for another plan while the shop agrees to the first is still asking: they had paid for a year, got a month, and nobody
-- heard of it. An answer that leaves the card's time as it is declines whatever was asked.
create function korvel.keep_plan_asked_for() returns trigger language plpgsql set search_path = '' as $$
begin
  new.requested_plan := old.requested_plan;
  new.membership_plan_requested_at := old.membership_plan_requested_at;
  return new;
end
$$;
create trigger keep_plan_asked_for before update on public.korvel_customer_program_enrollments for each row
  when (new.requested_plan is null and new.expires_at is distinct from old.expires_at
    and new.plan ->> 'id' <> old.requested_plan ->> 'id')
  execute function korvel.keep_plan_asked_for();
