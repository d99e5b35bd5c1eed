/** Pictures that people send each other: width, height and the drawing. */
export const pictures: Record<string, [width: number, height: number, drawing: string]> = {};

/** A ridge of `peaks` from edge to edge, filled down to the bottom. */
function ridge(width: number, height: number, fill: string, peaks: [x: number, y: number][]): string {
  // `[0, 430]` becomes `L0 430`. The outline starts and ends in the bottom corners, so the first
  // peak should have x = 0 and the last x = `width`, or the sides slant.
  const points = peaks.map(([x, y]) => `L${x} ${y}`).join('');
  return `<path d="M0 ${height}${points}L${width} ${height}Z" fill="${fill}"/>`;
}

/**
 * Runs from top to bottom, since `x2` is 0 and `y2` is 1. The colours are spread evenly: four of
 * them sit at 0, 1/3, 2/3 and 1. It takes at least two, because one alone would give 0 / 0 as its
 * offset.
 */
function gradient(id: string, ...colours: string[]): string {
  const stops = colours.map(
    (colour, at) => `<stop offset="${at / (colours.length - 1)}" stop-color="${colour}"/>`,
  );
  return `<linearGradient id="${id}" x2="0" y2="1">${stops.join('')}</linearGradient>`;
}

/** Numbers between 0 and 1 that are the same at every drawing. */
function randomFrom(seed: number): () => number {
  let state = seed;
  return () => {
    // The product stays below 2^53 and is therefore exact. A seed of 7 first gives 337897, which
    // is 0.00016 after the division. The seed must not be 0, which would stay 0 for ever. Each
    // call moves the state on, so one call more or fewer in a drawing changes all that is random
    // after it.
    state = (state * 48271) % 2147483647;
    return state / 2147483647;
  };
}

/**
 * Joins what `draw` returns for 0 to `count - 1`, called in that order, on which drawings with
 * random numbers depend.
 */
function repeat(count: number, draw: (at: number) => string): string {
  return Array.from({ length: count }, (_, at) => draw(at)).join('');
}

/**
 * Stands on `y` with its middle at `x` and is `size` high. Three triangles overlap, each 0.42 of
 * the size high: at size 100 and y = 700 they span 600 to 642, 622 to 664 and 646 to 688, growing
 * from 18 to 32 on either side. The trunk goes on to 702, a little into the ground.
 */
function pine(x: number, y: number, size: number, fill: string): string {
  const layer = (top: number, wide: number) =>
    `<path d="M${x} ${y - size * top}L${x + size * wide} ${y - size * (top - 0.42)}H${x - size * wide}Z"/>`;
  return `<g fill="${fill}">${layer(1, 0.18)}${layer(0.78, 0.25)}${layer(0.54, 0.32)}<rect x="${x - size * 0.03}" y="${y - size * 0.14}" width="${size * 0.06}" height="${size * 0.16}"/></g>`;
}

/**
 * A drawing that uses `url(#soft)` has to put this into its own `defs`, as every drawing is
 * rendered as an SVG by itself.
 */
const haze = '<filter id="soft"><feGaussianBlur stdDeviation="14"/></filter>';

/**
 * Painted from back to front, because in SVG what comes later covers what came before: sky, sun,
 * ridges that get lower and darker, then pines and foreground. The mist lies between the second
 * and the third ridge, so it veils only the far ones.
 */
function sunrise(): string {
  const random = randomFrom(7);
  return `<defs>${gradient('sky', '#34548c', '#8a7fb0', '#f0a884', '#ffe2b0')}${gradient('mist', '#ffffff00', '#ffe9d0')}${haze}</defs>
    <rect width="1080" height="810" fill="url(#sky)"/>
    <circle cx="700" cy="392" r="150" fill="#ffd98c" opacity=".55" filter="url(#soft)"/><circle cx="700" cy="392" r="52" fill="#fff4cf"/>
    <g fill="#ffd9c4" opacity=".6" filter="url(#soft)"><ellipse cx="260" cy="170" rx="210" ry="20"/><ellipse cx="420" cy="206" rx="160" ry="14"/><ellipse cx="900" cy="140" rx="190" ry="18"/></g>
    ${ridge(1080, 810, '#a98fae', [
      [0, 430],
      [130, 372],
      [240, 420],
      [390, 318],
      [520, 402],
      [640, 370],
      [800, 420],
      [930, 340],
      [1080, 410],
    ])}
    ${ridge(1080, 810, '#75709c', [
      [0, 500],
      [170, 420],
      [300, 486],
      [470, 398],
      [650, 505],
      [820, 440],
      [1080, 520],
    ])}
    <rect y="430" width="1080" height="130" fill="url(#mist)" opacity=".55"/>
    ${ridge(1080, 810, '#434f78', [
      [0, 560],
      [210, 490],
      [420, 590],
      [610, 530],
      [860, 606],
      [1080, 540],
    ])}
    ${ridge(1080, 810, '#1d2a44', [
      [0, 640],
      [260, 600],
      [520, 690],
      [780, 640],
      [1080, 700],
    ])}
    ${repeat(46, (at) => pine(at * 24 + random() * 14, 690 + random() * 50, 70 + random() * 70, '#152036'))}
    <path d="M0 770Q300 720 560 760T1080 740V810H0Z" fill="#0e1728"/>
    <g fill="#0e1728"><path d="M352 748l8-64q2-16 18-16t18 16l10 64Z"/><circle cx="379" cy="652" r="15"/><path d="M398 682l46-40 6 7-44 48Z"/><path d="M352 690q-18 4-16 30l14 12Z"/></g>`;
}

/**
 * All the helpers draw from one `random`, and the template calls them from top to bottom, so
 * moving a dish within the text changes how it and the later ones are strewn.
 */
function hotpot(): string {
  const random = randomFrom(21);
  // `filling` is finished markup, laid over the plate and not clipped to it. The caller picks a
  // radius that fits: beef strewn within 70 reaches 70 + 34 = 104, inside the inner circle of 132
  // * 0.82 = 108.
  const bowl = (x: number, y: number, r: number, filling: string) =>
    `<ellipse cx="${x + 8}" cy="${y + 14}" rx="${r}" ry="${r}" fill="#000" opacity=".22"/><circle cx="${x}" cy="${y}" r="${r}" fill="#f4efe6"/><circle cx="${x}" cy="${y}" r="${r * 0.82}" fill="#e4dccd"/>${filling}`;
  const scatter = (
    x: number,
    y: number,
    r: number,
    count: number,
    draw: (x: number, y: number, turn: number) => string,
  ) =>
    repeat(count, () => {
      const angle = random() * 6.3;
      // The root spreads pieces evenly over the disc: 0.25 gives half the radius, within which
      // lies a quarter of the area. Without it they would crowd in the middle.
      const far = Math.sqrt(random()) * r;
      return draw(x + Math.cos(angle) * far, y + Math.sin(angle) * far, random() * 180);
    });
  // Drawn around the origin, so that the rotation turns the piece in place before it is moved to
  // its spot.
  const beef = (x: number, y: number, turn: number) =>
    `<g transform="translate(${x} ${y}) rotate(${turn})"><rect x="-34" y="-12" width="68" height="24" rx="12" fill="#c9504c"/><path d="M-26-3H20M-18 5H26" stroke="#f3c4bb" stroke-width="4" stroke-linecap="round"/></g>`;
  const leaf = (x: number, y: number, turn: number) =>
    `<g transform="translate(${x} ${y}) rotate(${turn})"><path d="M-40 0Q0-32 40 0Q0 32-40 0Z" fill="#5d9b45"/><path d="M-36 0H34" stroke="#b7d99a" stroke-width="4"/></g>`;
  const tofu = (x: number, y: number, turn: number) =>
    `<rect x="${x - 18}" y="${y - 18}" width="36" height="36" rx="6" fill="#fff3cf" stroke="#e5cf95" stroke-width="2" transform="rotate(${turn} ${x} ${y})"/>`;
  const chili = (x: number, y: number, turn: number) =>
    `<path d="M${x - 16} ${y}q16-14 34 2q-18 10-34-2Z" fill="#9c1414" transform="rotate(${turn} ${x} ${y})"/>`;
  // The clip of radius 252 cuts broth and pieces off inside the rim of 268. The curve down the
  // middle appears twice with the same points, first as the edge of the pale half and then as the
  // dividing line, so both have to be changed together.
  return `<defs>${gradient('wood', '#7a4a2c', '#5d3620')}${haze}<clipPath id="pot"><circle cx="405" cy="500" r="252"/></clipPath></defs>
    <rect width="810" height="1080" fill="url(#wood)"/>
    ${repeat(9, (at) => `<path d="M0 ${at * 124 + 40}Q400 ${at * 124 + random() * 70} 810 ${at * 124 + 44}" stroke="#4a2a18" stroke-width="3" fill="none" opacity=".6"/>`)}
    ${bowl(130, 150, 132, scatter(130, 150, 70, 9, beef))}${bowl(690, 170, 126, scatter(690, 170, 66, 8, leaf))}
    ${bowl(140, 890, 124, scatter(140, 890, 66, 10, tofu))}${bowl(680, 880, 130, scatter(680, 880, 68, 5, leaf) + scatter(680, 880, 50, 4, beef))}
    <circle cx="415" cy="520" r="290" fill="#000" opacity=".3" filter="url(#soft)"/>
    <circle cx="405" cy="500" r="284" fill="#b9bcc0"/><circle cx="405" cy="500" r="268" fill="#8d9196"/>
    <g clip-path="url(#pot)"><rect x="140" y="240" width="540" height="540" fill="#b3331b"/><path d="M405 230V360Q300 430 405 500T405 640V780H700V230Z" fill="#f0dfb4"/>
      <path d="M405 230V360Q300 430 405 500T405 640V780" fill="none" stroke="#a5a9ae" stroke-width="14"/>
      ${scatter(280, 510, 130, 26, chili)}${repeat(30, () => `<circle cx="${170 + random() * 170}" cy="${330 + random() * 340}" r="${4 + random() * 10}" fill="#e8672c" opacity=".7"/>`)}
      ${scatter(540, 500, 100, 6, tofu)}${scatter(560, 430, 70, 3, leaf)}${scatter(270, 440, 60, 3, beef)}</g>
    <g fill="#fff" opacity=".28" filter="url(#soft)"><path d="M300 420q-50-90 10-170t-10-170h50q40 90-10 170t20 170Z"/><path d="M500 430q50-80 0-160t20-160h40q-30 90 20 160t-20 160Z"/></g>
    <g stroke="#2c1a10" stroke-width="11" stroke-linecap="round"><path d="M560 1050L786 640M590 1060L800 668"/></g>`;
}

function windowCat(): string {
  const random = randomFrom(5);
  // The bushes can reach down to 610 + 80 = 690, below the glass that ends at 614. The frame and
  // the sill cover that strip down to 686, so they have to come later in the text than the bushes.
  return `<defs>${gradient('wall', '#e9d9c6', '#dcc6ac')}${gradient('out', '#a8d4ee', '#e5f3f4')}${haze}</defs>
    <rect width="960" height="960" fill="url(#wall)"/><rect x="150" y="80" width="660" height="560" rx="10" fill="#fffaf2"/><rect x="176" y="106" width="608" height="508" fill="url(#out)"/>
    <g fill="#fff" opacity=".9"><ellipse cx="320" cy="210" rx="80" ry="22"/><ellipse cx="360" cy="194" rx="46" ry="24"/><ellipse cx="640" cy="260" rx="90" ry="20"/></g>
    ${repeat(16, () => `<circle cx="${176 + random() * 608}" cy="${560 + random() * 50}" r="${40 + random() * 40}" fill="${random() > 0.5 ? '#8fc08a' : '#6fa873'}"/>`)}
    <path d="M176 614h608v26H176zM470 106h22v508h-22z" fill="#fffaf2"/><rect x="110" y="636" width="740" height="44" rx="8" fill="#f8efe2"/><rect x="110" y="672" width="740" height="14" fill="#c8b196"/>
    <path d="M0 0H150Q190 330 96 700Q60 850 0 900ZM960 0H810Q770 330 864 700Q900 850 960 900Z" fill="#7fa7a0"/><path d="M60 0Q96 400 30 860M900 0Q864 400 930 860" stroke="#6b938c" stroke-width="10" fill="none"/>
    <path d="M600 640q130 20 150-80q8-44-20-52q-20-4-20 20q4 60-90 52Z" fill="#d98a3d"/>
    <path d="M372 640q-30-190 90-226q150-30 168 116q6 70-8 110Z" fill="#e79a49"/><path d="M440 640q-10-110 50-130q60 20 56 130Z" fill="#fbe7cc"/>
    <path d="M388 300L372 208L448 256ZM560 300L580 208L504 256Z" fill="#e79a49"/><path d="M392 276L384 230L426 258ZM558 276L568 230L526 258Z" fill="#f6c1a8"/>
    <ellipse cx="476" cy="334" rx="112" ry="94" fill="#eda353"/><path d="M452 246v40M476 242v46M500 246v40M370 330l34 8M372 356l32 2M582 330l-34 8M580 356l-32 2" stroke="#c4742b" stroke-width="9" stroke-linecap="round"/>
    <ellipse cx="476" cy="372" rx="52" ry="38" fill="#fdf0dd"/><path d="M420 332q16 16 34 0M498 332q16 16 34 0" stroke="#4a2e1c" stroke-width="8" fill="none" stroke-linecap="round"/>
    <path d="M466 356h20l-10 11Z" fill="#d9706a"/><path d="M476 367q-10 16-24 8M476 367q10 16 24 8" stroke="#4a2e1c" stroke-width="4" fill="none" stroke-linecap="round"/>
    <g fill="#fbe7cc"><ellipse cx="440" cy="634" rx="36" ry="18"/><ellipse cx="548" cy="634" rx="36" ry="18"/></g>
    <path d="M216 640l-12-96h84l-12 96Z" fill="#c56a4a"/><g fill="#5f9a5d"><path d="M246 546q-64-40-52-110q54 30 52 110ZM246 546q64-40 60-120q-62 40-60 120ZM246 546q-20-90 10-150q30 70-10 150Z"/></g>
    <path d="M500 106L784 420V614H520Z" fill="#fff8d8" opacity=".18"/>`;
}

function nightCity(): string {
  const random = randomFrom(99);
  const tower = (at: number) => {
    const width = 60 + random() * 80;
    const height = 230 + random() * 420;
    // Towers stand 78 apart but are 60 to 140 wide, so they can overlap, and the later one covers
    // the earlier.
    const x = at * 78 - 20;
    const top = 1000 - height;
    // As many windows as fit: a tower 100 wide has 5 columns, the last from 80 to 89. A dark
    // window uses one random number and a lit one three, so another share of lit windows changes
    // the rest of the picture too.
    const lights = repeat(Math.floor(height / 26), (floor) =>
      repeat(Math.floor(width / 18), (column) =>
        random() < 0.45
          ? `<rect x="${x + 8 + column * 18}" y="${top + 14 + floor * 26}" width="9" height="13" fill="${random() < 0.7 ? '#ffd98a' : '#bfe4ff'}" opacity="${0.5 + random() * 0.5}"/>`
          : '',
      ),
    );
    return `<rect x="${x}" y="${top}" width="${width}" height="${height}" fill="${random() < 0.5 ? '#1c2750' : '#16204a'}"/>${lights}`;
  };
  return `<defs>${gradient('sky', '#0b1033', '#27306e', '#7b4a86', '#e08a77')}${haze}</defs>
    <rect width="810" height="1080" fill="url(#sky)"/>${repeat(70, () => `<circle cx="${random() * 810}" cy="${random() * 420}" r="${0.8 + random() * 1.8}" fill="#fff" opacity="${0.4 + random() * 0.6}"/>`)}
    <circle cx="620" cy="170" r="78" fill="#fff3cf" opacity=".25" filter="url(#soft)"/><circle cx="620" cy="170" r="46" fill="#fff3cf"/>
    ${repeat(12, tower)}<path d="M392 1000V300l13-120 13 120v700Z" fill="#232f63"/><circle cx="405" cy="410" r="38" fill="#e46a8d"/><circle cx="405" cy="580" r="52" fill="#e46a8d"/><circle cx="405" cy="178" r="5" fill="#ff6464"/>
    <rect y="960" width="810" height="120" fill="#0c1230"/>${repeat(60, () => `<rect x="${random() * 810}" y="${970 + random() * 100}" width="${20 + random() * 60}" height="3" rx="1" fill="${random() < 0.5 ? '#ffd98a' : '#e46a8d'}" opacity="${0.15 + random() * 0.4}"/>`)}`;
}

function camp(): string {
  const random = randomFrom(34);
  // The ridges are filled only down to 420, as the lake covers them from 380 on. The white caps
  // repeat the peaks (520, 150) and (180, 190) of the far ridge by hand and must move with them.
  // Seven pines stand at x = 10 to 214 and six at 850 to 1060, which leaves the middle to the tent
  // between 400 and 760.
  return `<defs>${gradient('sky', '#8fd0ee', '#d8f1f5')}${gradient('lake', '#7cc4d6', '#3c8fae')}${gradient('grass', '#8fc25b', '#5d9a3d')}</defs>
    <rect width="1080" height="720" fill="url(#sky)"/><g fill="#fff"><ellipse cx="230" cy="120" rx="110" ry="26"/><ellipse cx="270" cy="98" rx="60" ry="34"/><ellipse cx="800" cy="90" rx="130" ry="24"/><ellipse cx="850" cy="72" rx="56" ry="28"/></g>
    ${ridge(1080, 420, '#9dbccb', [
      [0, 290],
      [180, 190],
      [330, 280],
      [520, 150],
      [700, 270],
      [880, 180],
      [1080, 300],
    ])}
    <path d="M486 173L520 150L560 177L540 190L522 176L506 192ZM160 201L180 190L206 206L184 212Z" fill="#fff"/>
    ${ridge(1080, 420, '#5f9485', [
      [0, 350],
      [220, 290],
      [420, 350],
      [660, 300],
      [860, 356],
      [1080, 310],
    ])}
    <rect y="380" width="1080" height="170" fill="url(#lake)"/>${repeat(40, () => `<rect x="${random() * 1080}" y="${392 + random() * 130}" width="${30 + random() * 90}" height="3" rx="1" fill="#fff" opacity="${0.12 + random() * 0.3}"/>`)}
    <path d="M0 530Q260 480 540 520T1080 500V720H0Z" fill="url(#grass)"/>${repeat(13, (at) => pine((at < 7 ? at * 34 : 840 + (at - 7) * 42) + 10, 530 + random() * 16, 130 + random() * 90, at % 2 ? '#2f6b4c' : '#3b7d57'))}
    <path d="M400 640L560 440L760 640Z" fill="#f08a3c"/><path d="M560 440L500 640H400Z" fill="#d96f24"/><path d="M560 440L590 640H520Z" fill="#5b3015"/><path d="M560 440L612 640H590Z" fill="#ffb26b"/>
    <path d="M400 640l-44 24M760 640l46 22M560 440v-18" stroke="#6b5a48" stroke-width="4"/>
    <g><path d="M236 640h80l-12 24h-56Z" fill="#8a5a3a"/><path d="M276 642q-34-30-6-74q4 22 20 30q12 22-14 44Z" fill="#ff9d3c"/><path d="M276 642q-14-16 0-36q16 20 0 36Z" fill="#ffe07a"/></g>
    ${repeat(60, () => `<circle cx="${random() * 1080}" cy="${600 + random() * 115}" r="${2 + random() * 3}" fill="${['#fff', '#ffe27a', '#ffb3c7'][Math.floor(random() * 3)]}"/>`)}`;
}

function lesson(): string {
  const random = randomFrom(12);
  // `y` is the baseline. The words go into the markup unescaped, so they may not contain an
  // ampersand or an opening angle bracket.
  const text = (x: number, y: number, size: number, words: string, fill = '#f5f7ee') =>
    `<text x="${x}" y="${y}" font-family="'Noto Serif CJK SC', serif" font-size="${size}" fill="${fill}">${words}</text>`;
  // The faint smears come before the writing, so that they lie under it. The grid cuts its frame
  // of 360 by 240 into thirds, with lines at x = 810 and 930 and at y = 270 and 350; the small
  // circle sits on the crossing (930, 270).
  return `<defs>${gradient('board', '#2f5f4d', '#264f40')}</defs><rect width="1200" height="800" fill="#e8dfd0"/>
    <rect x="50" y="50" width="1100" height="640" rx="12" fill="#a8794a"/><rect x="76" y="76" width="1048" height="588" fill="url(#board)"/>
    ${repeat(14, () => `<ellipse cx="${100 + random() * 1000}" cy="${100 + random() * 540}" rx="${60 + random() * 130}" ry="${10 + random() * 30}" fill="#fff" opacity=".03"/>`)}
    ${text(120, 160, 48, '第三讲　光影与构图', '#ffe9a8')}${text(120, 250, 34, '一、顺光　　颜色饱满')}${text(120, 312, 34, '二、侧光　　层次最好')}${text(120, 374, 34, '三、逆光　　注意测光')}
    ${text(120, 480, 34, '作业：拍一组「窗边」', '#ffc2b0')}${text(120, 540, 30, '周五晚八点前发到群里', '#cfe6d8')}
    <g fill="none" stroke="#f5f7ee" stroke-width="5" stroke-linecap="round"><rect x="690" y="190" width="360" height="240"/><path d="M810 190V430M930 190V430M690 270H1050M690 350H1050" opacity=".6"/><circle cx="930" cy="270" r="22" stroke="#ffe9a8"/><path d="M700 420L780 330L850 392L910 340L1040 424" stroke="#a9d8f0"/></g>
    ${text(776, 500, 32, '三分法构图')}<rect x="76" y="664" width="1048" height="22" fill="#c4935f"/><rect x="200" y="650" width="70" height="14" rx="4" fill="#fff"/><rect x="300" y="652" width="44" height="12" rx="4" fill="#ffd98a"/><rect x="900" y="640" width="120" height="26" rx="5" fill="#3e4a58"/>`;
}

function bouquet(): string {
  const random = randomFrom(64);
  // Eight petals stand 45 degrees apart. Each reaches from 0.06 to 1.18 of `r`, so a flower is
  // wider than its `r` says, and the heart, painted last, hides where they meet.
  const flower = (x: number, y: number, r: number, colour: string, heart: string) =>
    `<g transform="translate(${x} ${y}) rotate(${random() * 60})">${repeat(8, (at) => `<ellipse cy="${-r * 0.62}" rx="${r * 0.34}" ry="${r * 0.56}" fill="${colour}" stroke="#0001" transform="rotate(${at * 45})"/>`)}<circle r="${r * 0.32}" fill="${heart}"/></g>`;
  const kinds = [
    ['#f7a6b8', '#ffe08a'],
    ['#fff6ee', '#f4b942'],
    ['#c9a5e6', '#fff0c0'],
    ['#ff8f70', '#7a3b2a'],
  ] as const;
  // Stems come first, all from (405, 720), and the wrapping last, so that it hides where they
  // meet. The flowers form a spiral: a turn of 2.4 radians each, about 137.5 degrees, keeps them
  // from lining up, and the root spaces them evenly, with number 4 at 54 * 2 = 108 and number 18
  // at 229 before the flattening.
  return `<defs>${gradient('wall', '#f3ece4', '#e0d3c6')}${haze}</defs><rect width="810" height="1080" fill="url(#wall)"/><rect y="860" width="810" height="220" fill="#c79b72"/><ellipse cx="420" cy="985" rx="230" ry="30" fill="#000" opacity=".2" filter="url(#soft)"/>
    ${repeat(22, () => {
      const x = 160 + random() * 490;
      const y = 180 + random() * 360;
      return `<path d="M405 720Q${(x + 405) / 2} ${y + 180} ${x} ${y}" stroke="#6f9a5c" stroke-width="7" fill="none"/><path d="M${x} ${y}q-40-14-52-58q46 8 52 58Z" fill="#7fae69"/>`;
    })}
    ${repeat(19, (at) => {
      const [colour, heart] = kinds[at % 4]!;
      const angle = at * 2.4;
      const far = 54 * Math.sqrt(at);
      return flower(
        405 + Math.cos(angle) * far * 1.05,
        360 + Math.sin(angle) * far * 0.85,
        62 + random() * 22,
        colour,
        heart,
      );
    })}
    <path d="M262 560L548 560L470 980Q405 1000 340 980Z" fill="#d9b48b"/><path d="M262 560L405 690L340 980Z" fill="#c79e72"/><path d="M548 560L405 690L470 980Z" fill="#e6c7a3"/>
    <path d="M330 760Q405 790 480 760L474 796Q405 824 336 796Z" fill="#f7f1e8"/><path d="M405 790q-90-50-96 8q10 40 96-8q90-50 96 8q-10 40-96-8Z" fill="#fffaf2" stroke="#e4d6c4" stroke-width="3"/>`;
}

function chart(): string {
  // A card in the drawing repeats the last step as fixed text: from 88 to 120 is +36%.
  const bars = [42, 58, 51, 73, 88, 120];
  const text = (x: number, y: number, size: number, words: string, fill = '#5b6472', anchor = 'start') =>
    `<text x="${x}" y="${y}" text-anchor="${anchor}" font-family="'Noto Sans CJK SC', sans-serif" font-size="${size}" fill="${fill}">${words}</text>`;
  // One unit is 3.2 high, measured up from y = 590: 120 gives a bar of 384 with its top at 206 and
  // its number 16 above. Only the bar with `at === 5`, the last, is opaque, so another count of
  // bars needs another index.
  return `<defs>${gradient('bar', '#3fa9f5', '#2a6fd6')}</defs><rect width="1280" height="720" fill="#fff"/><rect width="1280" height="12" fill="#2a6fd6"/>
    ${text(80, 110, 46, '上半年活跃用户', '#1f2733')}${text(80, 156, 24, '单位：万人', '#8a94a3')}
    ${repeat(5, (at) => `<path d="M80 ${590 - at * 90}H860" stroke="#e6eaf0" stroke-width="2"/>`)}
    ${bars.map((value, at) => `<rect x="${110 + at * 126}" y="${590 - value * 3.2}" width="70" height="${value * 3.2}" rx="8" fill="url(#bar)" opacity="${at === 5 ? 1 : 0.72}"/>${text(145 + at * 126, 574 - value * 3.2, 24, String(value), '#1f2733', 'middle')}${text(145 + at * 126, 630, 24, `${at + 1}月`, '#8a94a3', 'middle')}`).join('')}
    <rect x="920" y="200" width="290" height="180" rx="18" fill="#eef6ff"/>${text(950, 250, 24, '六月环比')}${text(950, 336, 68, '+36%', '#2a6fd6')}
    <rect x="920" y="410" width="290" height="180" rx="18" fill="#fff4ea"/>${text(950, 460, 24, '新版本留存')}${text(950, 546, 68, '71%', '#ee7f30')}`;
}

// Filled at the end because drawing functions read `haze`, which has no value until its line has
// run. The sizes must match those the drawings are made for: each paints a background of just that
// size, and anything left bare would turn black as JPEG. The keys become file names, so
// `windowCat` ends up as `cat.jpg`.
pictures.sunrise = [1080, 810, sunrise()];
pictures.hotpot = [810, 1080, hotpot()];
pictures.cat = [960, 960, windowCat()];
pictures.city = [810, 1080, nightCity()];
pictures.camp = [1080, 720, camp()];
pictures.lesson = [1200, 800, lesson()];
pictures.flowers = [810, 1080, bouquet()];
pictures.chart = [1280, 720, chart()];
