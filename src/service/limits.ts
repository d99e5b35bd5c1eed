// The service holds to the same limits. The local one, which shares no code with the app, has them in
// `devserver/moments/moments.ts` and `devserver/groups/group.ts`.

/** How many pictures a moment can have. */
export const mostMomentPictures = 9;
/** So long can a message be recalled, unless its group's owner wants it otherwise. */
export const usualRecallLimitSec = 180;
