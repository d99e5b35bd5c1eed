/*
 * Serves the map pages to the app through a virtual module that exports one address per frame. The
 * development server bundles a page when it is requested, while a build emits it as an asset. Both
 * ways use the same bundling, which puts a frame's whole script into one HTML text.
 */
import { fileURLToPath } from 'node:url';
import { build, type Plugin, type Rollup } from 'vite';

const name = 'virtual:map-frames';
const frames = ['leafletFrame', 'glFrame'] as const;
const devFolder = '/map-frames/';

/**
 * Gives the app the addresses of its map pages. Each is one file with all that it runs: a page without an origin
 * may not load the app's modules.
 */
export function mapFramesPlugin(): Plugin {
  let isBuild = false;
  return {
    name: 'map-frames',
    configResolved({ command }) {
      isBuild = command === 'build';
    },
    // The leading null character is Rollup's convention for virtual modules; it keeps other
    // plugins from looking for a file of that name.
    resolveId: (id) => (id === name ? `\0${name}` : undefined),
    async load(id) {
      if (id !== `\0${name}`) return undefined;
      const addresses = frames.map(async (frame) => {
        // In development the address is a plain path under the folder that the middleware answers.
        if (!isBuild) return JSON.stringify(`${devFolder}${frame}.html`);
        const file = this.emitFile({ type: 'asset', name: `${frame}.html`, source: await bundle(frame) });
        // Rollup replaces this expression with the asset's final address, so it must be exported
        // as code and not as a quoted string.
        return `import.meta.ROLLUP_FILE_URL_${file}`;
      });
      const exported = (await Promise.all(addresses)).map(
        (address, at) => `export const ${frames[at]} = ${address};`,
      );
      return exported.join('\n');
    },
    configureServer(server) {
      // The server strips the folder from the address, so /map-frames/glFrame.html arrives here as
      // /glFrame.html.
      server.middlewares.use(devFolder, (request, response, next) => {
        const frame = frames.find((one) => request.url?.startsWith(`/${one}.html`));
        if (!frame) return next();
        bundle(frame).then((html) => {
          response.setHeader('Content-Type', 'text/html; charset=utf-8');
          response.end(html);
        }, next);
      });
    },
  };
}

async function bundle(frame: (typeof frames)[number]): Promise<string> {
  // Without a config file this inner build doesn't load the app's own settings and plugins.
  const result = await build({
    configFile: false,
    logLevel: 'warn',
    publicDir: false,
    build: {
      write: false,
      target: 'chrome111',
      modulePreload: false,
      rolldownOptions: {
        input: fileURLToPath(new URL(`${frame}.ts`, import.meta.url)),
        output: { format: 'iife' },
      },
    },
  });
  // The entry chunk comes first in the output.
  const [script] = (result as Rollup.RolldownOutput).output;
  // The script stands after the map box because it looks that element up at once. A closing script
  // tag inside the code would end the element early, hence the escape.
  return `<!doctype html>
<html lang="zh-CN">
<head>
<meta charset="utf-8">
<meta name="viewport" content="width=device-width,initial-scale=1,maximum-scale=1,user-scalable=no">
<title>地图</title>
<style>
html,body,#map{width:100%;height:100%;margin:0;overflow:hidden;background:#e8eef5}
#pin{position:absolute;left:50%;top:50%;z-index:1000;transform:translate(-50%,-100%);pointer-events:none}
#pin[hidden]{display:none}
</style>
</head>
<body>
<div id="map"></div>
<script>${script.code.replaceAll('</script', '<\\/script')}</script>
</body>
</html>
`;
}
