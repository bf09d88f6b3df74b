import { keyValueStore } from '@/platform/keyValueStore';
import { openDatabase } from '@/platform/sqlite';
import { isStorageFullError } from '@/platform/storageErrors';
import './bareStores';
import './device';
import './growth';
import './records';
import './stock';
import './uploads';

// What the stories and the benchmarks reach from outside the page.
Object.assign(globalThis, { storagePage: { keyValueStore, openDatabase, isStorageFullError } });
