import './everyRecordKind';
import { readRows } from './store/businessFile';

/** Makes the tables of every kind of record: whoever asks for the first one waits for all of them. */
export const prepareRecords = (): Promise<unknown> => readRows('SELECT 1', []);
