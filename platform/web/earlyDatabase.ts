import { wakeDatabase } from '@/platform/storage/sqlite.web';

// The engine is as large as the app's first code. Beside it, on a slow line, the two would only hold each other up; from now
// on the line is free, since the page is busy with that code.
wakeDatabase();
