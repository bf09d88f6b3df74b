-- Whoever helps out in a second branch is paid for both: their hours go to every device that may read them, and not to those of
-- that branch alone. Without them a day there would count as missed.
update korvel.synced_tables set branch_column = null where table_name = 'korvel_attendance_entries';
update korvel.changes set branch_id = null where table_name = 'korvel_attendance_entries';
