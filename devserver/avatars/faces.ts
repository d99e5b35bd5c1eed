/** Stylised portraits, 240 px wide. `hair` lies over the face, `back` behind the head and shoulders. */
interface Look {
  /**
   * Gradient colours, from the top left corner to the bottom right.
   */
  sky: [string, string];
  skin: string;
  /**
   * Also colours the eyebrows and the beard.
   */
  hairColor: string;
  top: string;
  /**
   * Path data, filled with the hair colour and then darkened by 12% black to set it off from the
   * front hair. Left out, it gives an empty path that draws nothing.
   */
  back?: string;
  hair: string;
  /**
   * Complete SVG markup, unlike the path data of the hair, and laid over everything else.
   */
  extras?: string;
  hasBeard?: boolean;
}

/**
 * Hair shapes share the portrait's coordinates, with the face centred on x 120. This one reaches
 * down to y 190, where the shoulders, drawn later and starting at y 182, cover its end.
 */
const long = 'M62 96C62 40 178 40 178 96L186 190H54Z';
/**
 * Ends above the shoulders: the lower curve runs from y 140 with control points at 156, so its
 * lowest point is y 152.
 */
const bob = 'M62 98C58 36 182 36 178 98L180 140C180 156 60 156 60 140Z';
/**
 * The front shapes run over the crown and come back along the hairline, which leaves the eyes at y
 * 113 uncovered.
 */
const sideFringe = 'M68 104C66 46 174 42 172 104C160 92 152 80 146 68C128 88 96 96 68 104Z';
const straightFringe = 'M66 106C62 40 178 40 174 106L166 94H74Z';
const centreParting = 'M67 112C62 44 178 44 173 112C164 84 140 74 120 58C100 74 76 84 67 112Z';
const shortHair = 'M68 96C62 38 178 34 172 96L164 82C150 80 138 72 132 66C118 80 92 82 76 82Z';
const spikes =
  'M68 98L64 70L78 72L78 50L96 58L108 38L122 54L142 40L146 58L166 54L162 74L176 78L172 98L160 82H80Z';

/**
 * The lenses must stay centred on the eyes that drawFace puts at x 99 and 141. With a radius of 15
 * their inner edges are at 114 and 126, where the bridge starts and ends.
 */
const glasses = (color: string) =>
  `<g fill="none" stroke="${color}" stroke-width="4"><circle cx="99" cy="112" r="15"/><circle cx="141" cy="112" r="15"/>
   <path d="M114 110Q120 106 126 110"/></g>`;
/**
 * Five petals, 72 degrees apart, turn about the point x, y. Each reaches from there 20 units
 * outward, and the disc drawn last hides where they meet.
 */
const flower = (x: number, y: number, color: string) =>
  `<g transform="translate(${x} ${y})" fill="${color}">${[0, 72, 144, 216, 288]
    .map((turn) => `<ellipse cy="-10" rx="7" ry="10" transform="rotate(${turn})"/>`)
    .join('')}<circle r="6" fill="#ffd34d"/></g>`;

/**
 * Builds the portrait as SVG markup without an enclosing svg element. Position and size of the
 * features are fixed; a look changes just colours, hair, beard and extras.
 */
export function drawFace({
  sky,
  skin,
  hairColor,
  top,
  back = '',
  hair,
  extras = '',
  hasBeard,
}: Look): string {
  // Later shapes cover earlier ones, so the order is the layering: sky, back hair, shoulders,
  // neck, ears, head, beard, features, front hair, extras. Moving the front hair up, for instance,
  // would put it under the face.
  return `<defs><linearGradient id="sky" x2="1" y2="1"><stop stop-color="${sky[0]}"/><stop offset="1" stop-color="${sky[1]}"/></linearGradient></defs>
  <rect width="240" height="240" fill="url(#sky)"/><circle cx="196" cy="44" r="62" fill="#fff" opacity=".14"/>
  <path d="${back}" fill="${hairColor}"/><path d="${back}" fill="#000" opacity=".12"/>
  <path d="M30 246C32 192 76 182 120 182S208 192 210 246Z" fill="${top}"/>
  <path d="M101 144H139V182C139 200 101 200 101 182Z" fill="${skin}"/><path d="M101 160Q120 176 139 158V168Q120 184 101 170Z" fill="#000" opacity=".1"/>
  <circle cx="69" cy="116" r="10" fill="${skin}"/><circle cx="171" cy="116" r="10" fill="${skin}"/>
  <path d="M70 98C70 52 170 52 170 98V118C170 152 146 170 120 170S70 152 70 118Z" fill="${skin}"/>
  ${hasBeard ? `<path d="M71 118C76 138 96 134 120 134S164 138 169 118C170 152 146 172 120 172S70 152 71 118Z" fill="${hairColor}" opacity=".85"/>` : ''}
  <g fill="#2b2430"><ellipse cx="99" cy="113" rx="5" ry="6.5"/><ellipse cx="141" cy="113" rx="5" ry="6.5"/></g>
  <g fill="#fff"><circle cx="101" cy="110.5" r="1.8"/><circle cx="143" cy="110.5" r="1.8"/></g>
  <g fill="none" stroke="${hairColor}" stroke-width="4" stroke-linecap="round"><path d="M90 98Q99 93 108 97M132 97Q141 93 150 98"/></g>
  <g fill="#ff7d7d" opacity=".3"><ellipse cx="86" cy="130" rx="9" ry="6"/><ellipse cx="154" cy="130" rx="9" ry="6"/></g>
  <path d="M117 122Q120 127 124 123" fill="none" stroke="#000" opacity=".25" stroke-width="3" stroke-linecap="round"/>
  <path d="M107 139Q120 153 133 139Z" fill="#c2404b"/><path d="M110 140H130L127 143H113Z" fill="#fff"/>
  <path d="${hair}" fill="${hairColor}"/>${extras}`;
}

/**
 * The dome and brim cover the top of the head down to y 96, so a look with this cap can leave its
 * front hair empty.
 */
const cap = `<path d="M64 92C64 34 176 34 176 92Z" fill="#c8452f"/><path d="M60 84H196C204 84 202 96 194 96H60Z" fill="#96301f"/>
  <circle cx="120" cy="66" r="11" fill="#fff"/>`;
/**
 * The band peaks at y 49, above the front hair it is worn with, which peaks at y 61. The cups lie
 * over the ears at x 69 and 171.
 */
const headphones = `<path d="M62 112C56 28 184 28 178 112" fill="none" stroke="#2f3545" stroke-width="9"/>
  <rect x="52" y="98" width="20" height="36" rx="9" fill="#ff9f43"/><rect x="168" y="98" width="20" height="36" rx="9" fill="#ff9f43"/>`;
/**
 * Extras don't receive the hair colour, so this fill repeats the hairColor of the look that wears
 * the buns. Change both together.
 */
const buns = '<g fill="#5b3426"><circle cx="74" cy="56" r="22"/><circle cx="166" cy="56" r="22"/></g>';

/**
 * The key becomes the name of the picture file, and sample users link to that file by their id.
 * Numbers 4, 7 and 11 have no portrait here.
 */
export const faces: Record<number, Look> = {
  1: {
    sky: ['#ffd8a8', '#ff9e7a'],
    skin: '#ffe0c7',
    hairColor: '#3a2a2c',
    top: '#fff6e8',
    back: long,
    hair: sideFringe,
    extras: flower(164, 76, '#ff6f91'),
  },
  2: { sky: ['#8fd3f4', '#3f8fd2'], skin: '#f6cfae', hairColor: '#28231f', top: '#1f4e79', hair: shortHair },
  3: {
    sky: ['#d9c8ff', '#9b7fe0'],
    skin: '#ffe3d1',
    hairColor: '#6b3f2c',
    top: '#f7f0ff',
    back: bob,
    hair: straightFringe,
  },
  5: {
    sky: ['#c9efc4', '#5fb58a'],
    skin: '#ffdcc2',
    hairColor: '#241f24',
    top: '#2f7a5b',
    back: long,
    hair: centreParting,
    extras: flower(78, 78, '#fff'),
  },
  6: {
    sky: ['#54617d', '#2b3350'],
    skin: '#f2c9a5',
    hairColor: '#17161c',
    top: '#8a93a8',
    hair: spikes,
    extras: glasses('#20222c'),
  },
  8: {
    sky: ['#ffe08a', '#f2a93b'],
    skin: '#e9b58c',
    hairColor: '#4a4643',
    top: '#35506e',
    hair: '',
    extras: cap,
    hasBeard: true,
  },
  9: {
    sky: ['#fbc2d4', '#e8799c'],
    skin: '#ffe2d0',
    hairColor: '#8a5a3c',
    top: '#fff',
    back: long,
    hair: sideFringe,
    extras: glasses('#a3485f'),
  },
  10: {
    sky: ['#fff0a5', '#ffb3c8'],
    skin: '#ffdfc8',
    hairColor: '#5b3426',
    top: '#ff7aa2',
    hair: straightFringe,
    extras: buns,
  },
  12: {
    sky: ['#d5e7ee', '#8fb4c4'],
    skin: '#fff0e4',
    hairColor: '#2c3440',
    top: '#5d7d8d',
    back: bob,
    hair: centreParting,
    extras: headphones,
  },
};
