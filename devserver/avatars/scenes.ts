/** What people show instead of their face, 240 px wide. */
const fox = `<rect width="240" height="240" fill="#2f5d50"/><circle cx="120" cy="120" r="96" fill="#3f7a68"/>
  <path d="M58 40L102 84L66 118Z" fill="#c65a1e"/><path d="M182 40L138 84L174 118Z" fill="#c65a1e"/>
  <path d="M68 62L88 82L74 96Z" fill="#3b2420"/><path d="M172 62L152 82L166 96Z" fill="#3b2420"/>
  <path d="M60 108C66 66 174 66 180 108C186 146 146 190 120 196C94 190 54 146 60 108Z" fill="#ee7f30"/>
  <path d="M56 120C84 118 108 136 120 172C132 136 156 118 184 120C178 160 144 190 120 198C96 190 62 160 56 120Z" fill="#fff3e4"/>
  <g fill="#2b201e"><ellipse cx="94" cy="120" rx="7" ry="9"/><ellipse cx="146" cy="120" rx="7" ry="9"/><path d="M108 178Q120 170 132 178Q126 192 120 193Q114 192 108 178Z"/></g>
  <g fill="#fff"><circle cx="97" cy="116" r="2.5"/><circle cx="149" cy="116" r="2.5"/></g>`;

/**
 * The body is painted before the head, which covers the neck, and runs on to y 246 so that no
 * background shows at the lower edge. The pupils share the centres of the eyes, at x 92 and 148,
 * and must follow them.
 */
const cat = `<rect width="240" height="240" fill="#f3d7b6"/><circle cx="54" cy="54" r="30" fill="#fff" opacity=".5"/>
  <path d="M42 246C44 186 86 176 120 176S196 186 198 246Z" fill="#5d6470"/>
  <path d="M60 44L108 78L62 116Z" fill="#5d6470"/><path d="M180 44L132 78L178 116Z" fill="#5d6470"/>
  <path d="M71 64L92 80L72 98Z" fill="#f4a9a8"/><path d="M169 64L148 80L168 98Z" fill="#f4a9a8"/>
  <ellipse cx="120" cy="126" rx="68" ry="58" fill="#6f7785"/><ellipse cx="120" cy="148" rx="34" ry="26" fill="#eef0f3"/>
  <path d="M112 70V92M120 68V96M128 70V92" stroke="#4a505b" stroke-width="5" stroke-linecap="round"/>
  <g fill="#ffd75e"><ellipse cx="92" cy="120" rx="15" ry="14"/><ellipse cx="148" cy="120" rx="15" ry="14"/></g>
  <g fill="#1e2026"><ellipse cx="92" cy="120" rx="5" ry="12"/><ellipse cx="148" cy="120" rx="5" ry="12"/></g>
  <path d="M113 138H127L120 146Z" fill="#e0787a"/><path d="M120 146Q112 158 104 150M120 146Q128 158 136 150M58 138L84 142M56 154L84 150M182 138L156 142M184 154L156 150" fill="none" stroke="#3a3f49" stroke-width="3" stroke-linecap="round"/>`;

/**
 * The ridges go from the farthest to the nearest, and the outline of each closes at y 240, so a
 * nearer one simply covers what lies behind it. The gradient is found by its id within the
 * document, which is why this picture needs an SVG document of its own.
 */
const mountains = `<defs><linearGradient id="sky" y2="1" x2="0"><stop stop-color="#ffcf9c"/><stop offset="1" stop-color="#fdf0dc"/></linearGradient></defs>
  <rect width="240" height="240" fill="url(#sky)"/><circle cx="164" cy="72" r="26" fill="#f2643d"/>
  <path d="M0 150L56 86L96 128L142 70L240 168V240H0Z" fill="#9cc4b8"/><path d="M0 186L70 118L128 178L180 132L240 186V240H0Z" fill="#5c9a8b"/>
  <path d="M0 214C60 168 110 190 150 206S220 204 240 190V240H0Z" fill="#2d665a"/>
  <path d="M40 58q9-9 18 0q9-9 18 0M84 40q6-6 12 0q6-6 12 0" fill="none" stroke="#7a5a4a" stroke-width="3" stroke-linecap="round"/>`;

/**
 * Numeric keys are strings at run time, so 4 and '4' find the same picture. A number without an
 * entry, such as 5, gives undefined, and whoever looks one up has to be ready for that.
 */
export const scenes: Record<number, string> = { 4: fox, 7: cat, 11: mountains };
