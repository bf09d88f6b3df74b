import './importMetaAddress';
import createModule from '@dxos/wa-sqlite/dist/wa-sqlite-jspi.mjs';
import wasmAddress from '@dxos/wa-sqlite/dist/wa-sqlite-jspi.wasm';
import { serveSqlite } from './serveSqlite';

// This engine is for browsers that can halt compiled code while it waits for a page of the file: it is a
// third smaller, and quicker.
serveSqlite({ createModule, wasmAddress });
