import { chance, placesAround, type Spot, streetName, type TownPlace } from './town';

interface Size {
  width: number;
  height: number;
}

const nameSize = 11;

const between = (from: number, to: number, step = 1): number[] => {
  const first = Math.ceil(from / step) * step;
  return Array.from(
    { length: Math.max(0, Math.floor((to - first) / step) + 1) },
    (_, at) => first + at * step,
  );
};

/** A part of the town as an SVG picture. `corner` is its upper left one. */
export function drawMap(corner: Spot, zoom: number, { width, height }: Size, over = ''): string {
  /** Pixels to a block. */
  const scale = 256 * 2 ** (zoom - 16);
  const x = (at: number) => ((at - corner.x) * scale).toFixed(1);
  const y = (at: number) => ((at - corner.y) * scale).toFixed(1);
  // What stands across the edge is drawn by both neighbours.
  const margin = 120 / scale;
  const [left, right] = [corner.x - margin, corner.x + width / scale + margin];
  const [top, bottom] = [corner.y - margin, corner.y + height / scale + margin];
  const parts: string[] = [];

  if (scale >= 32)
    for (const column of between(Math.floor(left), right))
      for (const row of between(Math.floor(top), bottom))
        if (chance(7, 8, column, row) === 0)
          parts.push(`<path fill="#cfe8c4" d="M${x(column)} ${y(row)}h${scale}v${scale}h${-scale}z"/>`);

  const riverAt = (row: number, at: number) => row + 2 * Math.sin(at / 5) + 0.5;
  for (const row of between(top - 3, bottom + 3, 24)) {
    const step = Math.max(0.25, 16 / scale);
    const bends = between(left - step, right + step, step).map((at) => `${x(at)} ${y(riverAt(row, at))}`);
    const look = `stroke="#a9d3f2" stroke-width="${Math.max(2, scale * 0.3)}"`;
    parts.push(`<path fill="none" ${look} d="M${bends.join('L')}"/>`);
  }

  const spacing = Math.max(scale >= 256 ? 0.5 : 1, 2 ** Math.ceil(Math.log2(48 / scale)));
  const lines = (isMain: boolean) => {
    const isWanted = (at: number) => (at % (spacing * 4) === 0) === isMain;
    const down = between(left, right, spacing)
      .filter(isWanted)
      .map((at) => `M${x(at)} 0V${height}`);
    const across = between(top, bottom, spacing)
      .filter(isWanted)
      .map((at) => `M0 ${y(at)}H${width}`);
    return [...down, ...across].join('');
  };
  const [small, main] = [lines(false), lines(true)];
  parts.push(
    `<path stroke="#dcd8cf" stroke-width="8" d="${small}"/><path stroke="#fff" stroke-width="6" d="${small}"/>`,
    `<path stroke="#e8c56a" stroke-width="13" d="${main}"/><path stroke="#ffe9a8" stroke-width="11" d="${main}"/>`,
  );

  if (scale >= 256) {
    for (const street of between(top, bottom))
      for (const at of between(left, right, 2))
        parts.push(text(x(at + 0.5), y(street), streetName(street, true), 'fill="#8a7a55" dy="4"'));
    const middle = { x: (left + right) / 2, y: (top + bottom) / 2 };
    const places = placesAround(middle, Math.max(right - left, bottom - top) / 2 + margin);
    for (const [at, place] of places.entries()) {
      // Of two names that would lie on each other the first is written, and the same one on each neighbour.
      if (places.slice(0, at).some((other) => isNameOver(other, place, scale))) continue;
      parts.push(`<circle cx="${x(place.x)}" cy="${y(place.y)}" r="4" fill="#5b8def" stroke="#fff"/>`);
      parts.push(text(x(place.x), y(place.y), place.name, 'fill="#44546a" dy="17"'));
    }
  }

  return `<svg xmlns="http://www.w3.org/2000/svg" width="${width}" height="${height}" viewBox="0 0 ${width} ${height}" font-family="sans-serif" font-size="${nameSize}" text-anchor="middle"><path fill="#f4f1ea" d="M0 0h${width}v${height}H0z"/>${parts.join('')}${over}</svg>`;
}

/** Whether the marks of two places with their names touch. */
function isNameOver(a: TownPlace, b: TownPlace, scale: number): boolean {
  const widths = (a.name.length + b.name.length) * nameSize;
  return Math.abs(a.x - b.x) * scale < widths / 2 + 4 && Math.abs(a.y - b.y) * scale < 28;
}

function text(x: string, y: string, words: string, look: string): string {
  return `<text x="${x}" y="${y}" ${look} stroke="#fff" stroke-width="3" paint-order="stroke">${words}</text>`;
}
