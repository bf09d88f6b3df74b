import { keyValueStore } from '@/platform/storage/keyValueStore';
import { openDatabase } from '@/platform/storage/sqlite';
import { isStorageFullError } from '@/platform/storage/storageErrors';
import './backups';
import './bareStores';
import './device';
import './growth';
import './lists';
import './records';
import './stock';
import './uploads';

// The stories and the benchmarks reach these from outside the page.
Object.assign(globalThis, { storagePage: { keyValueStore, openDatabase, isStorageFullError } });
