import { intIn, textIn } from '../input';
import { rows } from '../query';
import type { Family, JsonMap, Service } from '../Service';

interface Update {
  /** "full" for a package of the app, "hot" for new settings. Each counts its versions by itself. */
  type: string;
  code: number;
  reply: string;
}

/** What newer versions there are of the app and of its settings. */
export const appUpdates: Family = {
  schema: `
    CREATE TABLE IF NOT EXISTS app_updates (
      type TEXT PRIMARY KEY,
      code INTEGER NOT NULL,
      reply TEXT NOT NULL
    );`,
  openOperations: {
    'GET /api/app/check-update': ({ service, input }) => {
      const known: Record<string, number> = {
        full: intIn(input, 'version_code'),
        hot: intIn(input, 'hot_patch_code'),
      };
      const updates = rows<Update>(service.db, 'SELECT * FROM app_updates ORDER BY type');
      const newer = updates.find(({ type, code }) => code > (known[type] ?? 0));
      return newer ? { ...(JSON.parse(newer.reply) as JsonMap), has_update: true } : { has_update: false };
    },
  },
};

/** Takes the reply that clients are to get, in place of the former update of its type. */
export function publishUpdate(service: Service, reply: JsonMap): void {
  service.db.run('INSERT OR REPLACE INTO app_updates VALUES (?, ?, ?)', [
    textIn(reply, 'update_type') === 'hot' ? 'hot' : 'full',
    intIn(reply, 'version_code'),
    JSON.stringify(reply),
  ]);
}
