/** The pictures of the sample groups by the keys of their chats, 240 px wide. */
const summit = `<defs><linearGradient id="sky" y2="1" x2="0"><stop stop-color="#3c6fa8"/><stop offset="1" stop-color="#f9c58d"/></linearGradient></defs>
  <rect width="240" height="240" fill="url(#sky)"/><circle cx="66" cy="74" r="22" fill="#fff3cf"/>
  <path d="M0 176L62 116L110 160L240 118V240H0Z" fill="#7d9ab5"/><path d="M40 212L138 62L236 212Z" fill="#33617a"/>
  <path d="M138 62L174 117L156 108L140 122L122 106L104 114Z" fill="#fff"/>
  <path d="M138 64V26" stroke="#fff" stroke-width="5" stroke-linecap="round"/><path d="M140 26L176 37L140 49Z" fill="#f2643d"/>
  <path d="M0 198C60 176 150 184 240 206V240H0Z" fill="#1f4a4f"/>
  <path d="M50 214L84 164L118 214Z" fill="#ffb03b"/><path d="M84 164L118 214H98Z" fill="#d9852a"/><path d="M74 214L84 190L94 214Z" fill="#5a3415"/>`;

/**
 * Shapes are painted in the order they are written, so the shadow comes before the card: it sits
 * at 46,52 and the card at 42,44, which leaves a strip 4 px wide on the right and 8 px at the
 * bottom. The gradient has the same id as the one in summit, so the two need separate SVG
 * documents.
 */
const artboard = `<defs><linearGradient id="sky" x2="1" y2="1"><stop stop-color="#7f7bf5"/><stop offset="1" stop-color="#4a3fc4"/></linearGradient></defs>
  <rect width="240" height="240" fill="url(#sky)"/><rect x="46" y="52" width="140" height="130" rx="16" fill="#000" opacity=".16"/>
  <rect x="42" y="44" width="140" height="130" rx="16" fill="#fff"/><rect x="42" y="44" width="140" height="24" rx="12" fill="#e4e2fb"/>
  <g fill="#a9a4ee"><circle cx="58" cy="56" r="4"/><circle cx="71" cy="56" r="4"/><circle cx="84" cy="56" r="4"/></g>
  <circle cx="82" cy="104" r="22" fill="#ff7c6b"/><rect x="116" y="82" width="46" height="44" rx="9" fill="#ffc94d"/>
  <rect x="60" y="140" width="68" height="11" rx="5.5" fill="#c9c6f4"/>
  <path d="M138 128L202 156L174 166L162 194Z" fill="#25215c" stroke="#fff" stroke-width="7" stroke-linejoin="round"/>`;

/**
 * The four circles of the lens share the centre 120,134 and shrink from 48 to 38, 25 and 12, so
 * they have to stay in this order or the larger ones would cover the smaller. The pale circle at
 * the corner reaches x 260 and is cut off at the edge.
 */
const camera = `<rect width="240" height="240" fill="#ffd166"/><circle cx="196" cy="40" r="64" fill="#fff" opacity=".25"/>
  <path d="M86 82L98 58H142L154 82Z" fill="#2d3550"/><rect x="34" y="78" width="172" height="112" rx="20" fill="#3b4568"/>
  <rect x="34" y="106" width="172" height="26" fill="#ef7b5a"/><rect x="50" y="68" width="26" height="12" rx="5" fill="#2d3550"/>
  <circle cx="120" cy="134" r="48" fill="#f4f1ea"/><circle cx="120" cy="134" r="38" fill="#20263c"/><circle cx="120" cy="134" r="25" fill="#3f77c4"/>
  <circle cx="120" cy="134" r="12" fill="#16203a"/><circle cx="108" cy="121" r="8" fill="#fff" opacity=".85"/><circle cx="184" cy="93" r="6" fill="#ffd166"/>`;

/**
 * The roof is painted after the chimney and the walls and hides their ends: the walls start at y
 * 110 while the roof reaches down to 128, and the chimney ends at 102, below the slope.
 */
const home = `<rect width="240" height="240" fill="#f26d5b"/><circle cx="120" cy="126" r="94" fill="#f9907b"/>
  <rect x="152" y="60" width="20" height="42" rx="3" fill="#8e2f2b"/><path d="M62 110H178V186C178 192 174 196 168 196H72C66 196 62 192 62 186Z" fill="#fff4e0"/>
  <path d="M120 50L198 116C203 121 199 128 193 128H47C41 128 37 121 42 116Z" fill="#b83c36"/>
  <path d="M120 182C92 164 86 150 92 140C99 129 114 131 120 143C126 131 141 129 148 140C154 150 148 164 120 182Z" fill="#f2545b"/>`;

/**
 * The fruit hangs down to y 139, so the basket, which starts at 122, must be painted later to hold
 * it. The rim comes last and also hides the ends of the handle at y 128.
 */
const basket = `<rect width="240" height="240" fill="#8fcf9a"/><circle cx="48" cy="48" r="54" fill="#fff" opacity=".2"/>
  <path d="M62 128C62 36 178 36 178 128" fill="none" stroke="#9c6230" stroke-width="10"/>
  <circle cx="86" cy="112" r="27" fill="#ee4f3f"/><circle cx="154" cy="112" r="27" fill="#ff9f3e"/><circle cx="120" cy="100" r="29" fill="#e23e37"/>
  <path d="M120 76L108 66M120 76L134 66M120 76V62" stroke="#3f8a45" stroke-width="6" stroke-linecap="round"/>
  <path d="M40 122H200L184 190C183 196 178 200 172 200H68C62 200 57 196 56 190Z" fill="#d9975a"/>
  <path d="M50 146H190M54 168H186M84 124L92 198M120 124V198M156 124L148 198" stroke="#b9773d" stroke-width="5"/><rect x="34" y="114" width="172" height="17" rx="8.5" fill="#b9773d"/>`;

/**
 * The number is real text and not a path, so its shape depends on the sans-serif font at hand. It
 * is anchored in the middle at x 120, the centre of the plate that runs from 84 to 156.
 */
const door = `<rect width="240" height="240" fill="#a9c7dd"/><rect y="204" width="240" height="36" fill="#7c9db6"/>
  <rect x="58" y="24" width="124" height="182" rx="6" fill="#f5efe2"/><rect x="70" y="36" width="100" height="170" fill="#2f7d74"/>
  <rect x="82" y="118" width="76" height="72" rx="5" fill="#276a62"/><circle cx="156" cy="108" r="7" fill="#ffd166"/>
  <rect x="84" y="52" width="72" height="38" rx="6" fill="#fff8e6"/>
  <text x="120" y="81" font-family="sans-serif" font-weight="700" font-size="29" text-anchor="middle" fill="#2b3a4a">304</text>
  <path d="M78 206H162L170 222H70Z" fill="#e2725b"/>`;

/**
 * The values are bare shapes with no svg element around them, so whoever uses one has to add it
 * with a view of 240 by 240. A key that isn't listed gives undefined at run time.
 */
export const groupPictures: Record<string, string> = {
  hiking: summit,
  work: artboard,
  lesson: camera,
  family: home,
  groupbuy: basket,
  dorm: door,
};
