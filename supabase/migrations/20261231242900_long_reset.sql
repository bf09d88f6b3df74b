-- To empty a branch of years takes longer than the hosted service gives other questions, eight seconds: it would never be done.
alter function public.korvel_reset_branch_operational_data(uuid, uuid, text, text) set statement_timeout = '10min';
