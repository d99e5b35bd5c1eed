/** How many pictures a moment can have. */
export const mostMomentPictures = 9;
/** So long can a message be recalled, unless its group's owner wants it otherwise. */
export const usualRecallLimitSec = 180;
