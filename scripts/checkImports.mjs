import { existsSync, readdirSync, readFileSync } from 'node:fs';
import { join, posix } from 'node:path';
import { fileURLToPath } from 'node:url';
import { rooms, top } from './importRules.mjs';

const help = `
A room has three doors: '@/room' (its index), '@/room/testing' (for tests) and '@/room/chat' (what it adds to
chats, for ${top} alone). Which room may import which stands in scripts/importRules.mjs. What has to go upwards
opens a page by its route (nav), registers a contribution, or fills a slot: see ARCHITECTURE.md.`;

/** `from '…'`, `import '…'` and `import('…')`: types and what is only passed on count too. */
const imports = /\b(?:from|import)\s*(\(\s*)?(?:\/\*.*?\*\/\s*)?(['"`])([^'"`\n]+)\2/g;

/** What is wrong with the imports of one file, whose path starts at the project's folder. */
export function importFaults(file, text) {
  const faults = [];
  for (const { 1: lazy, 3: address, index } of text.matchAll(imports)) {
    const fault = faultOf(file, address, lazy !== undefined);
    const line = text.slice(0, index).split('\n').length;
    if (fault) faults.push(`${file}:${line} imports '${address}': ${fault}`);
  }
  return faults;
}

function faultOf(file, address, lazy) {
  const aliased = address.startsWith('@/');
  if (!aliased && !address.startsWith('.')) return;
  const target = aliased ? `src/${address.slice(2)}` : posix.join(posix.dirname(file), address);
  const [area, from] = file.split('/');
  const [targetArea, to, ...inside] = target.split('/');

  if (area === 'devserver')
    return (
      targetArea === 'src' && 'the local service shares no code with the app, so no misreading hides in both'
    );
  if (from !== top && !rooms[from]) return `the room ${from} has no line in scripts/importRules.mjs`;

  const door = inside.join('/').replace(/\.tsx?$/, '');
  const forTests = /(\.test|\/testing)\.tsx?$/.test(file);
  if (door === 'testing' && !forTests) return 'only tests and testing files use what is made for tests';
  if (from === to && targetArea === 'src') {
    if (aliased) return 'inside a room, files import each other by relative paths';
    return door === 'chat' && !forTests && `only ${top} imports what a room adds to chats`;
  }
  if (targetArea !== 'src') return 'the app takes nothing from outside src/';
  if (!aliased) return "another room is imported as '@/room'";
  if (from === top) {
    // A page's own file makes a chunk of its own, and the theme's style sheet has to come first.
    const open = ['', 'testing', 'chat'].includes(door) || lazy || door.endsWith('.css');
    return !open && `${top} takes a single file of a room only lazily`;
  }
  if (!rooms[from].includes(to)) return `${from} → ${to} is no allowed edge`;
  if (door === 'chat') return `only ${top} imports what a room adds to chats`;
  if (door && door !== 'testing') return "a room is entered by its index, '@/room'";
}

if (process.argv[1] === fileURLToPath(import.meta.url)) {
  const projectDir = fileURLToPath(new URL('..', import.meta.url));
  const faults = ['src', 'devserver']
    .flatMap((area) =>
      readdirSync(join(projectDir, area), { recursive: true }).map((name) => join(area, name)),
    )
    .filter((file) => /\.tsx?$/.test(file))
    .flatMap((file) =>
      importFaults(file.replaceAll('\\', '/'), readFileSync(join(projectDir, file), 'utf8')),
    );
  for (const room of Object.keys(rooms))
    if (!existsSync(join(projectDir, 'src', room)))
      faults.push(`scripts/importRules.mjs has a line for ${room}, which is no room`);
  if (faults.length > 0) {
    console.error(`${faults.join('\n')}\n${help}`);
    process.exitCode = 1;
  }
}
