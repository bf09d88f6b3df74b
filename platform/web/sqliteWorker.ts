import './importMetaAddress';
import createModule from '@dxos/wa-sqlite/dist/wa-sqlite-async.mjs';
import wasmAddress from '@dxos/wa-sqlite/dist/wa-sqlite-async.wasm';
import { serveSqlite } from './serveSqlite';

serveSqlite({ createModule, wasmAddress });
