import { spawnSync } from 'node:child_process';

// Jest does not load modules of this format.
const program = `
  import { mkdtempSync, rmSync, writeFileSync } from 'node:fs';
  import { get } from 'node:http';
  import { tmpdir } from 'node:os';
  import { join } from 'node:path';
  import { serveWeb } from './lib/webServer.mjs';
  const folder = mkdtempSync(join(tmpdir(), 'korvel-web-'));
  writeFileSync(join(folder, 'index.html'), '<head></head>');
  const server = await serveWeb({ folder, settings: { supabaseKey: 'the-key' } });
  const ask = (host) => new Promise((resolve) => get(server.url, { headers: { host } }, async (response) => {
    let page = '';
    for await (const piece of response) page += piece;
    resolve(page.includes('the-key'));
  }));
  const answers = [];
  for (const host of ['localhost:8080', '192.168.1.7:8080', '[::1]:8080', 'example.com:8080', '1.example.com']) {
    answers.push(await ask(host));
  }
  server.close();
  rmSync(folder, { recursive: true });
  console.log(JSON.stringify(answers));
`;

test("a stranger's name for this machine opens a page without the key of its cloud", () => {
  const { stdout, stderr } = spawnSync(process.execPath, ['--input-type=module', '-e', program], {
    cwd: __dirname,
    encoding: 'utf8',
  });
  expect([stdout.trim(), stderr]).toEqual(['[true,true,true,false,false]', '']);
});
