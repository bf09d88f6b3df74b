-- Whoever saves a customer now writes the digits of their phone into an index.
grant execute on function korvel.digits_of to authenticated;
