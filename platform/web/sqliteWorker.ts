import './importMetaAddress';
import createModule from '@journeyapps/wa-sqlite/dist/wa-sqlite-async.mjs';
import wasmAddress from '@journeyapps/wa-sqlite/dist/wa-sqlite-async.wasm';
import { serveSqlite } from './serveSqlite';

serveSqlite({ createModule, wasmAddress });
